/*
 * Holds the German wording for two guided tours, one through the product and one through the
 * browser, together with the card buttons and gesture words they share. It is plain data with no
 * logic: a text is looked up by its key path, and the {{…}} and $t(…) markers are resolved when
 * the text is rendered. Paths in $t(…) lead into the settings texts, so the tours name a setting
 * with the same words the settings screen uses. The object's shape comes from Catalog for 'de',
 * which ties its keys to the shared catalog type.
 */
import type { Catalog } from '../catalog'

/**
 * Keep {{current}}, {{total}}, {{shortcut}} and {{chord}} spelled exactly so, because values are
 * filled in by name; step 2 of 5 gives "Schritt 2 von 5". References follow the settings keys:
 * $t(settings.title) > $t(settings.tabs.application) reads "Einstellungen > App", and renaming a
 * key there means changing these strings as well. Names in „…“, such as „Dateien“ or
 * „Quillfen-Skill“, are typed out and do not follow a renamed label. Step keys like click, hover
 * and turnOn repeat keys under terms, which hold the gesture word, while the step holds what the
 * gesture does. The curly ’ in "Los geht’s" does not end the single-quoted string.
 */
export const guide: Catalog<'de'>['guide'] = {
  card: {
    progress: 'Schritt {{current}} von {{total}}',
    skip: 'Überspringen',
    startTour: 'Tour starten',
    getStarted: 'Los geht’s',
  },
  terms: {
    click: 'Klick',
    doubleClick: 'Doppelklick',
    rightClick: 'Rechtsklick',
    hover: 'Darüberfahren',
    turnOn: 'Aktivieren',
  },
  product: {
    welcome: {
      title: 'Willkommen bei Quillfen',
      body: 'Führe Terminals und Coding-Agenten auf diesem Mac oder auf deinen eigenen Servern aus. Diese kurze Tour zeigt dir, wo du alles findest.',
    },
    server: {
      title: 'Einen Remote-Server hinzufügen',
      body: 'Quillfen startet auf „Dieser Mac“. Dieses Menü wechselt den Rechner, und „Server hinzufügen“ verbindet einen über SSH.',
    },
    workspace: {
      title: 'Einen Workspace erstellen',
      body: 'Ein Workspace ist ein Ordner, in dem du arbeitest. Er hält die Terminals und Agenten dieses Projekts zusammen. Füge hier einen hinzu oder drücke {{shortcut}}.',
    },
    agents: {
      title: 'Deine Agenten im Blick behalten',
      body: 'Agenten, die du startest, erscheinen mit ihrem Live-Status unter ihrem Workspace. Bewege den Zeiger auf einen Workspace oder Agenten, um seinen Branch, den letzten Prompt und die neueste Antwort zu sehen.',
      working: {
        term: 'Aktiv',
        detail: 'Der Agent arbeitet',
      },
      completed: {
        term: 'Fertig',
        detail: 'Abgeschlossen, noch nicht gelesen',
      },
      needsAttention: {
        term: 'Aktion nötig',
        detail: 'Wartet auf deine Antwort',
      },
      idle: {
        term: 'Inaktiv',
        detail: 'Bereit für die nächste Aufgabe',
      },
    },
    keyboard: {
      title: 'Mit der Tastatur navigieren',
      body: 'Springe ohne Maus zwischen Agenten, Panes, Tabs und Servern.',
      showNumbers: 'Halten, um Agent-Nummern zu zeigen',
      goToAgent: 'Zu einem Agenten gehen',
      movePanes: 'Zwischen Panes wechseln',
      goToTab: 'Zu einem Tab gehen',
      switchTab: 'Vorheriger/nächster Tab',
      switchServer: 'Vorheriger/nächster Server',
    },
    search: {
      title: 'Alles durchsuchen',
      body: 'Drücke zweimal {{chord}} oder einmal {{shortcut}}, um offene Sessions, Agent-Verlauf, Dateien, Befehle und Einstellungen zu finden. Beginne mit einem Zeichen, um nur eine Art zu durchsuchen.',
      prefixes: {
        command: 'Befehle und Einstellungen',
        session: 'Offene Sessions',
        history: 'Agent-Verlauf',
        file: 'Dateien',
      },
    },
    newTab: {
      title: 'Tabs mit + öffnen',
      body: 'Das + am Ende der Tableiste erscheint, sobald ein Workspace geöffnet ist.',
      click: 'Öffnet sofort ein Terminal',
      rightClick: 'Terminal, Codex, Claude Code oder Browser wählen',
    },
    files: {
      title: 'Dateien',
      body: 'Die rechte Seitenleiste folgt deinem Workspace. „Dateien“ zeigt seinen Ordner, ohne dass du deine Terminals verlässt.',
      click: 'Vorschau der Datei in einem Tab',
      doubleClick: 'Die Datei geöffnet halten',
      rightClick: 'Erstellen, umbenennen, kopieren oder löschen',
    },
    changes: {
      title: 'Änderungen',
      body: 'Sieh Datei für Datei, was du und deine Agenten im Git-Repository des Workspace geändert habt.',
      clickFile: {
        term: 'Klick auf eine Datei',
        detail: 'Öffnet ihren Diff',
      },
      gitGraph: {
        term: 'Git Graph',
        detail: 'Commit-Verlauf in der oberen Symbolleiste',
      },
    },
    history: {
      title: 'Verlauf',
      body: 'Agent-Unterhaltungen bleiben hier, auch wenn ihr Tab geschlossen ist, damit du sie später fortsetzen kannst.',
      click: 'Die Unterhaltung fortsetzen',
      hover: 'Letzten Prompt und letzte Antwort sehen',
      scope: {
        term: 'Bereich',
        detail: 'Workspace, Repository oder Worktree',
      },
    },
    split: {
      title: 'Geteilte Panes',
      body: 'Zeige mehrere Terminals nebeneinander in einem Tab. Diese Tasten werden aktiv, wenn ein Terminal geöffnet ist.',
      right: 'Rechts teilen',
      down: 'Unten teilen',
    },
    quillfenMcp: {
      title: 'Lass Agenten Quillfen steuern',
      body: 'Mit dem Quillfen-Skill kann ein Agent den Browser steuern, Tabs und Panes öffnen, Mitteilungen senden und Workflows ausführen. Installiere ihn hier unter „Quillfen-Skill“, öffne dann einen Agenten und probiere es aus.',
      example: 'Öffne https://example.com in Quillfen',
    },
    sessions: {
      title: 'Sessions laufen weiter',
      body: 'Wenn du die App beendest, laufen deine Terminals und Agenten im Hintergrund weiter. Ein Neustart deines Mac beendet sie trotzdem.',
      note: 'Du kannst diese Einführung unter $t(settings.title) > $t(settings.tabs.application) erneut ansehen.',
      stopEverything: {
        term: 'Alles stoppen',
        detail:
          '$t(settings.title) > $t(settings.tabs.application) > $t(settings.rows.application.terminate.label)',
      },
    },
  },
  browser: {
    intro: {
      title: 'Quillfen-Browser',
      body: 'Ein echter Browser neben deinen Terminals. Du und dein Agent seht denselben Tab mit denselben Anmeldungen.',
      serverPages: {
        term: 'Serverseiten',
        detail: 'Öffne hier über Routen ein entferntes localhost',
      },
    },
    agent: {
      title: 'Lass einen Agenten den Browser steuern',
      body: 'Über das Quillfen-MCP können Agenten wie Claude Code und Codex diesen Tab steuern. Auf der Seite, die du gerade ansiehst, navigieren, klicken und tippen sie, füllen Formulare aus und laden Dateien hoch.',
      note: 'Die Browsersteuerung wird laufend besser, sodass deine Agenten mit jedem Update mehr können.',
      setUp: {
        term: 'Einrichten',
        detail: 'Installiere den Quillfen-Skill in der Agent-Verwaltung und verbinde dann hier einen Agenten',
      },
      stepIn: {
        term: 'Eingreifen',
        detail: 'Nutze die Seite selbst, und der Agent pausiert',
      },
      handBack: {
        term: 'Zurückgeben',
        detail: 'Gib die Steuerung mit derselben Taste zurück',
      },
    },
    comment: {
      title: 'Die Seite kommentieren',
      body: 'Sobald ein Agent verbunden ist, erscheint hier ein Stift. Markiere, was sich ändern soll, und sende es direkt an den Agenten.',
      components: {
        term: 'Komponenten',
        detail: 'Klicke oder ziehe, um sie auszuwählen',
      },
      area: {
        term: 'Bereich',
        detail: 'Ziehe, um einen Teil der Seite aufzunehmen',
      },
    },
    profile: {
      title: 'Profile halten Anmeldungen getrennt',
      body: 'Jedes Profil hat eigene Anmeldungen und Websitedaten, sodass deine Accounts getrennt bleiben. Das Profil eines Tabs wechselst du über diesen Avatar.',
      note: 'Profile hinzufügen und gesicherte Passwörter importieren kannst du unter $t(settings.title) > $t(settings.tabs.browser).',
    },
    network: {
      title: 'Über das Netzwerk eines Servers surfen',
      body: 'Mit einem Server verbunden? Ein Profil kann seine Seiten per SSH über diesen Rechner laden, als würdest du dort surfen. Interne Websites und Seiten, die auf dieses Netzwerk beschränkt sind, öffnen sich direkt hier.',
      turnOn:
        '$t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-network.label)',
      note: 'Das gesamte Netzwerk dieses Rechners ist erreichbar, solange ein solcher Tab geöffnet ist.',
      whenActive: {
        term: 'Wenn aktiv',
        detail: 'Hier erscheint ein „über“-Chip mit dem Namen des Rechners',
      },
      ifItDrops: {
        term: 'Bei Abbruch',
        detail: 'Seiten laden dann nicht, statt auf deine eigene Verbindung auszuweichen',
      },
    },
    continuation: {
      title: 'Anmeldungen auf anderen Computern behalten',
      body: 'Melde dich einmal auf einem Mac an und nutze diese Anmeldungen dann auf einem anderen damit verbundenen Computer weiter, ohne dich erneut anzumelden.',
      turnOn:
        'Auf dem betreffenden Mac: $t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-continuation.label)',
      note: 'Der Mac bewahrt eine verschlüsselte Kopie auf, geschützt durch seinen Schlüsselbund, und jeder Computer, der sich über SSH mit ihm verbindet, kann sie nutzen. Rechner ohne Schlüsselbund, etwa Linux-Server, können dies nicht anbieten.',
      switching: {
        term: 'Wechseln',
        detail: 'Immer nur ein Computer. Klicke, um die Anmeldungen zu übernehmen',
      },
      turnOff: {
        term: 'Deaktivieren',
        detail: 'Löscht die Kopie, die der Mac aufbewahrt',
      },
    },
  },
}
