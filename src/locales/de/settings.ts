/*
 * Holds the German texts of the settings screen: tab names, a label and search words for each row,
 * and the longer descriptions, prompts, states and errors. The rows group is keyed first by tab
 * and then by row, using the same tab keys as the tabs group. Other text follows in groups per
 * area, so a row's label and its description often sit far apart and need to be changed together.
 * The tours and the language picker pull titles and labels from here through $t(…) paths, which
 * makes these keys part of what those texts depend on.
 */
import type { Catalog } from '../catalog'

/**
 * The _one and _other endings are plural forms chosen by {{count}}: 1 gives "1 Login importiert.",
 * while 0 and 2 take the other form, as in "0 Logins importiert." Sentences with {{machine}} are
 * built so that the name needs no article or case ending. Units belong to the text, so progress 40
 * becomes "Wird geladen: 40 %" and the value must come without a sign. Keep the <kbd> and <code>
 * pairs intact, and the \n\n that separates question from explanation in confirmContinuationOn.
 * Keywords are comma-separated search words, mixing German synonyms with English terms; they need
 * not repeat the label.
 */
export const settings: Catalog<'de'>['settings'] = {
  title: 'Einstellungen',
  sectionsLabel: 'Einstellungsbereiche',
  tabs: {
    appearance: 'Erscheinungsbild',
    customization: 'Anpassung',
    terminal: 'Terminal',
    browser: 'Browser',
    transcribe: 'Diktat',
    paths: 'Pfade',
    alarms: 'Alarme',
    shortcuts: 'Kurzbefehle',
    connections: 'Verbindungen',
    application: 'App',
  },
  rows: {
    appearance: {
      language: {
        label: 'Sprache',
        keywords: 'Sprachauswahl, Übersetzung, Oberflächensprache, Anzeigesprache',
      },
      'color-theme': {
        label: 'Farbschema',
        keywords: 'Thema, Dunkelmodus, heller Modus, dunkel, hell, Erscheinungsbild',
      },
      'app-scale': {
        label: 'App-Skalierung',
        keywords: 'Zoom, Skalierung, größer, kleiner',
      },
      'interface-font': {
        label: 'Oberflächenschrift',
        keywords: 'Schrift der Oberfläche, Schriftart',
      },
      'interface-size': {
        label: 'Oberflächengröße',
        keywords: 'Schriftgröße der Oberfläche, Textgröße',
      },
      'editor-font': {
        label: 'Editor-Schrift',
        keywords: 'Codeschrift, Festbreitenschrift, Monospace, Schriftart',
      },
      'editor-size': {
        label: 'Editor-Größe',
        keywords: 'Schriftgröße im Editor, Codegröße',
      },
      'editor-line-height': {
        label: 'Zeilenhöhe',
        keywords: 'Zeilenhöhe im Editor, Zeilenabstand',
      },
    },
    customization: {
      'quota-indicator': {
        label: 'Agent-Nutzung in der Statusleiste',
        keywords: 'Statusleiste, Kontingent, Ratenlimit, Nutzungsanzeige',
      },
      'quota-agent': {
        label: 'Agent',
        keywords: 'Agent in der Statusleiste, Kontingent-Agent',
      },
      'quota-periods': {
        label: 'Limits',
        keywords: '5 Stunden, Wochenlimit, Kontingentzeitraum, Modelllimit, Wochenlimit des Modells',
      },
      'quota-value': {
        label: 'Anzeigen',
        keywords: 'verbraucht, verbleibend, übrig, Kontingentanzeige',
      },
      agents: {
        label: 'Agents & Fortsetzen',
        description: 'Startbefehle, +-Menü, Quick Ask und Fortsetzen für installierte Agents',
        keywords: 'Agenten, Agent, Fortsetzen, resume, Startbefehl, quick ask, neuer Tab, claude, codex, pi',
      },
    },
    terminal: {
      'default-shell': {
        label: 'Standard-Shell',
        keywords: 'Shell-Pfad, zsh, bash, fish',
      },
      scrollback: {
        label: 'Scrollback-Zeilen',
        keywords: 'Scrollpuffer, Verlaufspuffer, Puffergröße',
      },
      font: {
        label: 'Terminal-Schrift',
        keywords: 'Festbreitenschrift, Monospace, Schriftart',
      },
      'font-size': {
        label: 'Schriftgröße',
        keywords: 'Schriftgröße im Terminal, Textgröße',
      },
      'line-height': {
        label: 'Zeilenhöhe',
        keywords: 'Zeilenhöhe im Terminal, Zeilenabstand',
      },
      cursor: {
        label: 'Cursor',
        keywords: 'Cursorstil, Einfügemarke, Block, Balken, Unterstrich',
      },
      'scroll-speed': {
        label: 'Scrollgeschwindigkeit',
        keywords: 'Mausrad, Trackpad, scrollen',
      },
      'retain-sessions': {
        label: 'Sessions nach dem Trennen des letzten Clients behalten',
        keywords: 'Sessions behalten, dauerhafte Sessions, Hintergrund-Sessions',
      },
    },
    browser: {
      'agent-links': {
        label: 'Links von Agenten öffnen',
        keywords: 'Linkziel, Standardbrowser, externer Browser',
      },
      homepage: {
        label: 'Startseite',
        keywords: 'Homepage, Startseite, Seite für neuen Tab',
      },
      profiles: {
        label: 'Profile',
        keywords: 'Browserprofile, Accounts, Cookies, Websitedaten',
      },
      'profile-network': {
        label: 'Netzwerk des Rechners nutzen',
        keywords: 'Proxy, Remote-Netzwerk, interne Websites, VPN, Intranet',
      },
      'profile-continuation': {
        label: 'Anmeldungen auf anderen Computern',
        keywords:
          'Login, anmelden, Anmeldungen weiterverwenden, Anmeldungen teilen, Anmeldungen synchronisieren',
      },
      passwords: {
        label: 'Passwörter',
        keywords: 'gesicherte Passwörter, Logins, Zugangsdaten, Kennwörter, aus Chrome importieren',
      },
      passkeys: {
        label: 'Passkeys',
        keywords: 'WebAuthn, Sicherheitsschlüssel',
      },
      history: {
        label: 'Browserverlauf',
        keywords: 'Verlauf, Verlauf löschen, besuchte Seiten',
      },
      'clear-data': {
        label: 'Alle Browserdaten',
        keywords: 'Browserdaten löschen, Cache, Cookies, Websitespeicher, Browser zurücksetzen',
      },
    },
    transcribe: {
      model: {
        label: 'Whisper Small Multilingual',
        keywords: 'Transkriptionsmodell, Spracherkennung, Sprachmodell, Modell laden',
      },
      language: {
        label: 'Hauptsprache',
        keywords: 'Transkriptionssprache, Diktiersprache, gesprochene Sprache',
      },
      vocabulary: {
        label: 'Eigenes Vokabular',
        keywords: 'Wörterbuch, Namen, Begriffe, Wörter',
      },
      microphone: {
        label: 'Mikrofon',
        keywords: 'Mikro, Eingabegerät, Audioeingang',
      },
      shortcut: {
        label: 'Kurzbefehl für Spracheingabe',
        keywords: 'Diktieren, Stimme, Aufnahme, Kurzbefehl für Transkription',
      },
    },
    paths: {
      'file-links': {
        label: 'Dateilinks',
        keywords: 'Dateien öffnen, Standard-App, Aktion für Dateilinks',
      },
      'localhost-routing': {
        label: 'localhost-URLs über den Remote-Server leiten',
        keywords: 'localhost, Portweiterleitung, Tunnel, Loopback',
      },
    },
    alarms: {
      'task-done': {
        label: 'Aufgabe fertig',
        keywords: 'Terminal fertig, Befehl beendet, Aufgabenalarm',
      },
      'agent-done': {
        label: 'Agent fertig',
        keywords: 'Agent abgeschlossen, Agent beendet',
      },
      'agent-attention': {
        label: 'Rückfragen und Warnungen von Agenten',
        keywords: 'Eingabe nötig, Berechtigungsanfrage, Agent fehlgeschlagen',
      },
      'quillfen-notifications': {
        label: 'Quillfen-Mitteilungen',
        keywords: 'Workflow-Mitteilungen, quilfen notify',
      },
      delivery: {
        label: 'Zustellung',
        keywords: 'Zustellung von Mitteilungen, im Vordergrund, nur im Hintergrund',
      },
      sound: {
        label: 'Ton',
        keywords: 'Signalton, Hinweiston, Mitteilungston, stumm',
      },
      test: {
        label: 'Testalarm senden',
        keywords: 'Testmitteilung, Berechtigung für Mitteilungen',
      },
    },
    shortcuts: {
      keybindings: {
        label: 'Tastaturkurzbefehle',
        keywords: 'Tastenkombinationen, Tastenbelegung, Hotkeys, Shortcuts',
      },
    },
    connections: {
      'device-access': {
        label: 'Letzte Gerätezugriffe',
        keywords: 'Verbindungsversuche, Geräte, verbundene Clients',
      },
      'saved-servers': {
        label: 'Gesicherte Server',
        keywords: 'SSH, Server, Rechner, Remote-Hosts',
      },
      'apple-sync': {
        label: 'Apple-Profilsync',
        keywords: 'iCloud, Server synchronisieren, CloudKit',
      },
    },
    application: {
      'usage-data': {
        label: 'Pseudonyme Nutzungsdaten',
        keywords: 'Telemetrie, Analyse, Datenschutz, Tracking',
      },
      'file-access': {
        label: 'macOS-Dateizugriff',
        keywords: 'Festplattenvollzugriff, Dateiberechtigungen, Datenschutz',
      },
      'file-cache': {
        label: 'Cache geöffneter Remote-Dateien',
        keywords: 'Cache leeren, temporäre Dateien',
      },
      updates: {
        label: 'App-Updates',
        keywords: 'nach Updates suchen, aktualisieren, Version',
      },
      'product-guide': {
        label: 'Produkteinführung',
        keywords: 'Anleitung, Tour, Einstieg, Hilfe',
      },
      'browser-guide': {
        label: 'Browser-Einführung',
        keywords: 'Browser-Tour, Browser-Anleitung',
      },
      terminate: {
        label: 'Lokales Backend beenden und schließen',
        keywords: 'beenden, Dienst stoppen, herunterfahren, Sessions beenden',
      },
    },
  },
  description: {
    connected:
      'App-Einstellungen gelten für jeden Rechner. Terminal-Einstellungen gelten für den verbundenen Dienst.',
    disconnected: 'App-Einstellungen bleiben verfügbar, solange kein Rechner verbunden ist.',
  },
  units: {
    pixels: '{{value}} px',
  },
  appearance: {
    colorThemes: {
      system: 'Systemeinstellung',
      light: 'Hell',
      dark: 'Dunkel',
    },
  },
  terminal: {
    loading: 'Terminal-Einstellungen werden geladen …',
    connectToEdit: 'Verbinde einen Rechner, um Terminal-Einstellungen zu bearbeiten.',
    defaultOption: '{{value}} (Standard)',
    originalOption: '{{value}} (Original)',
    cursorStyles: {
      block: 'Block',
      bar: 'Balken',
      underline: 'Unterstrich',
    },
  },
  browser: {
    setupIntro:
      'Richte deinen Browser ein: Wähle unten eine Startseite und importiere gesicherte Passwörter. Klicke dann auf „Sichern“, um loszusurfen.',
    setupIntroWithoutImport:
      'Richte deinen Browser ein: Wähle unten eine Startseite. Klicke dann auf „Sichern“, um loszusurfen.',
    homepagePlaceholder: 'about:blank oder https://example.com',
    homepageHint:
      'Gilt nur für einen normalen Browser, der über das +-Menü geöffnet wird. Routen, Review-Sessions und Website-Pop-ups behalten die Adresse, die sie angefordert haben.',
    historyDescription:
      'Seiten, die mit einem beliebigen Profil im Quillfen-Browser besucht wurden. Browser-Panes stellen nur ihre letzte Adresse wieder her.',
    clearHistory: 'Verlauf löschen',
    historyList: 'Browserverlauf',
    noHistory: 'Noch kein Browserverlauf.',
    clearDataDescription:
      'Löscht den Cache, die Cookies und den Websitespeicher aller Profile auf diesem Computer sowie den Quillfen-Browserverlauf.',
    clearAll: 'Alles löschen …',
    confirmClearHistory: 'Browserverlauf löschen?',
    confirmClearAll:
      'Alle Browserdaten löschen ({{machine}})? Jedes Profil wird auf diesem Computer von Websites abgemeldet, und der Browserverlauf wird gelöscht.',
    securityTitle: 'Sicherheitsstandards',
    securityDescription:
      'Remote-Seiten laufen in einer Sandbox ohne Zugriff auf die App-Laufzeit. Berechtigungsanfragen von Websites werden abgelehnt, und neue Fenster öffnen sich als Quillfen-Browser-Tabs.',
    profiles: {
      sectionLabel: 'Browserprofile',
      description:
        'Jedes Profil hat eigene Anmeldungen, Cookies und einen eigenen Websitespeicher. Das Profil eines Tabs wechselst du über den Avatar in der Symbolleiste des Browsers. Diese Profile bewahrt {{machine}} auf, und jeder damit verbundene Computer sieht sie.',
      descriptionDisconnected:
        'Jedes Profil hat eigene Anmeldungen, Cookies und einen eigenen Websitespeicher. Das Profil eines Tabs wechselst du über den Avatar in der Symbolleiste des Browsers. Profile gehören zum Rechner, und jeder damit verbundene Computer sieht sie.',
      add: 'Profil hinzufügen',
      connectToManage: 'Verbinde einen Rechner, um seine Browserprofile zu verwalten.',
      changeColor: 'Farbe ändern',
      changeColorOf: 'Farbe von {{name}} ändern',
      profileLabel: 'Profil {{name}}',
      nameOf: 'Name von {{name}}',
      siteData_one: '{{count}} Cookie · {{cache}} Cache auf diesem Computer',
      siteData_other: '{{count}} Cookies · {{cache}} Cache auf diesem Computer',
      readingSiteData: 'Websitedaten werden gelesen …',
      clearData: 'Daten löschen',
      deleteProfile: 'Profil löschen',
      deleteNamed: '{{name}} löschen',
      networkDescription:
        'Für andere Computer lädt {{machine}} die Seiten, auch interne Websites. Das gesamte Netzwerk dieses Rechners ist erreichbar, solange ein solcher Tab geöffnet ist.',
      continuationDescription:
        'Andere Computer nutzen die Anmeldungen, die {{machine}} aufbewahrt, immer nur ein Computer gleichzeitig.',
      turnOnAtMachine: 'Aktiviere dies auf {{machine}} selbst.',
      continuationNoKeychain:
        'Dieser Rechner hat keinen unterstützten Schlüsselbund, daher können Anmeldungen nicht auf anderen Computern weiterverwendet werden.',
      continuationKeychainUnavailable:
        'Der Schlüsselbund ist nicht verfügbar, daher können Anmeldungen nicht auf anderen Computern weiterverwendet werden. ({{detail}})',
      continuationKeychainStoreFailed:
        'Der Schlüsselbund konnte den Schlüssel für die Browser-Anmeldungen nicht speichern. ({{detail}})',
      confirmContinuationOn:
        'Anmeldungen von {{name}} auf anderen Computern weiterverwenden?\n\nEine verschlüsselte Kopie der Cookies und des Websitespeichers dieses Profils bewahrt {{machine}} auf, geschützt durch den Schlüsselbund. Jeder Computer, für den {{machine}} über SSH erreichbar ist, kann diese Anmeldungen dann nutzen, immer nur ein Computer gleichzeitig. Aktiviere dies nur für Rechner, deren SSH-Zugang du kontrollierst.',
      confirmContinuationOff:
        'Anmeldungen von {{name}} nicht mehr auf anderen Computern weiterverwenden? Die Kopie, die {{machine}} dafür aufbewahrt, wird gelöscht, und andere Computer kehren für dieses Profil zu ihren eigenen Anmeldungen zurück.',
      confirmClearData:
        'Cookies, Websitedaten und Cache des Profils {{name}} auf diesem Computer löschen? Du wirst in diesem Profil von Websites abgemeldet.',
      confirmDelete:
        'Profil {{name}} löschen? Seine geöffneten Tabs wechseln zu „Standard“, und seine Anmeldungen und Websitedaten auf diesem Computer werden entfernt.',
      defaultName: 'Profil {{index}}',
    },
    credentials: {
      passwordsLabel: 'Gesicherte Passwörter',
      passwordsDescription:
        'Wähle ein Chrome-Profil, um gesicherte Passwörter direkt zu importieren. Passwörter bleiben auf diesem Mac verschlüsselt.',
      importFromChrome: 'Aus Chrome importieren …',
      pleaseWait: 'Bitte warten …',
      imported_one: '{{count}} Login importiert.',
      imported_other: '{{count}} Logins importiert.',
      noneInChromeProfile: 'In diesem Chrome-Profil wurden keine gesicherten Passwörter gefunden.',
      hint: 'Wähle unter einem Anmeldefeld einen gesicherten Account. Nachdem du einen Login abgeschickt hast, bietet Quillfen an, ihn zu sichern oder zu aktualisieren. Importierte Passwörter werden nicht mit Chrome synchronisiert.',
      hintWithoutImport:
        'Wähle unter einem Anmeldefeld einen gesicherten Account. Nachdem du einen Login abgeschickt hast, bietet Quillfen an, ihn zu sichern oder zu aktualisieren.',
      savedLogins: 'Gesicherte Logins',
      noPasswords: 'Noch keine gesicherten Passwörter.',
      noUsername: 'Account ohne Benutzernamen',
      deleteLogin: 'Login {{username}} für {{origin}} löschen',
      neverSaveSites: 'Websites, für die nie Passwörter gesichert werden',
      savingOff: 'Das Sichern von Passwörtern ist deaktiviert',
      allowSaving: 'Sichern erlauben',
      passkeyImportNote: 'Der Passwortimport aus Chrome überträgt keine Passkeys.',
      passkeyStatus: {
        checking: 'Passkey-Unterstützung des Systems wird geprüft …',
        unsupported: 'System-Passkeys werden auf dieser Plattform nicht unterstützt.',
        entitlementRequired:
          'Dieser Build benötigt Apples Browser-Passkey-Freigabe und ein signiertes Bereitstellungsprofil.',
        permissionRequired:
          'macOS fragt nach dem Passkey-Zugriff für Browser, wenn du dich zum ersten Mal mit einem Passkey anmeldest.',
        denied:
          'Der Passkey-Zugriff ist verweigert. Erlaube Quillfen unter macOS-Einstellungen → Datenschutz & Sicherheit → Passkey-Zugriff für Webbrowser.',
        ready:
          'System-Passkeys sind verfügbar. Dein Anbieter für Zugangsdaten bewahrt die privaten Schlüssel auf.',
        failed: 'Die native Passkey-Komponente konnte nicht geladen werden.',
      },
    },
  },
  transcribe: {
    modelDescription: 'Lokale Spracherkennung · q4 · ca. 300 MB',
    downloadModel: 'Modell laden',
    downloadModelLabel: 'Transkriptionsmodell laden',
    deleteModel: 'Modell löschen',
    deleteModelLabel: 'Transkriptionsmodell löschen',
    vocabularyPlaceholder: 'Quillfen, Codex, Claude Code, Projektnamen, Personennamen',
    vocabularyHint:
      'Gib Namen und häufige Begriffe ein, getrennt durch Kommas oder Zeilenumbrüche. Whisper erhält sie als Kontextvokabular.',
    systemDefaultMicrophone: 'Systemstandard',
    unavailableMicrophone: 'Zuvor ausgewähltes Mikrofon (nicht verfügbar)',
    numberedMicrophone: 'Mikrofon {{index}}',
    allowAndRefresh: 'Erlauben & aktualisieren',
    microphonesAvailable_one: '{{count}} Mikrofoneingang verfügbar.',
    microphonesAvailable_other: '{{count}} Mikrofoneingänge verfügbar.',
    noMicrophone:
      'Derzeit ist kein Mikrofon sichtbar. Schließe ein Eingabegerät an, erlaube dann den Zugriff und aktualisiere.',
    shortcutDescription:
      'Drücke <kbd>⌘E</kbd> zum Aufnehmen, <kbd>Enter</kbd> zum Transkribieren und Einfügen oder <kbd>⌘E</kbd>/<kbd>Esc</kbd> zum Abbrechen. Das Modell gibt seinen Arbeitsspeicher nach fünf Minuten ohne Nutzung frei und wird bei der nächsten Aufnahme automatisch neu geladen.',
    modelStatus: {
      downloading: 'Wird geladen: {{progress}} %',
      ready: 'Geladen und bereit',
      downloaded: 'Heruntergeladen',
      notDownloaded: 'Nicht heruntergeladen',
    },
    languages: {
      auto: 'Automatisch erkennen',
      ko: 'Koreanisch',
      en: 'Englisch',
      ja: 'Japanisch',
      zh: 'Chinesisch',
      es: 'Spanisch',
      fr: 'Französisch',
      de: 'Deutsch',
      pt: 'Portugiesisch',
    },
  },
  paths: {
    openInQuillfen: 'In Quillfen öffnen',
    openInDefaultApp: 'In Standard-App öffnen',
    fileLinksHint:
      'Gilt für Dateilinks auf diesem Mac und auf entfernten Rechnern. Ordner werden in „Dateien“ geöffnet.',
    localhostHint:
      'localhost-, Loopback- und Wildcard-Listener-Adressen werden über den Remote-Server geleitet. Andere Webadressen öffnen sich direkt in deinem Browser.',
  },
  alarms: {
    introTitle: 'Desktop-Alarme',
    introDescription:
      'Ein Klick auf einen Alarm öffnet den Workspace, den Tab und das Pane, aus denen er stammt.',
    taskDoneDescription:
      'Benachrichtigen, wenn eine Terminal-Aufgabe fertig ist oder ihre Shell beendet wird, mit dem erkannten Befehl oder Exit-Code.',
    agentDoneDescription:
      'Benachrichtigen, wenn ein Agent fertig ist oder beendet wird, falls verfügbar mit seinem Titel aus dem Agent-Verlauf.',
    agentAttentionDescription:
      'Benachrichtigen, wenn ein Agent eine Eingabe oder Berechtigung braucht oder einen Fehler meldet.',
    quillfenNotificationsDescription:
      'Benachrichtigen, wenn ein Workflow, ein Agent (quilfen_notify) oder der Befehl quilfen notify eine Nachricht sendet. Weitere Nachrichten derselben Quelle innerhalb von 30 Sekunden werden zu einem Alarm zusammengefasst; exakte Wiederholungen entfallen.',
    soundDescription: 'Den kurzen Quillfen-Signaturton abspielen.',
    openSettings: 'Systemeinstellungen öffnen',
    sendingTest: 'Testalarm wird gesendet …',
    deliveryOptions: {
      backgroundOnly: 'Nur wenn die App nicht im Vordergrund ist',
      always: 'Immer, auch während du die App ansiehst',
    },
    permission: {
      granted: 'Mitteilungen sind erlaubt. Teste den Quillfen-Ton und die Zustellungseinstellungen.',
      denied: 'Mitteilungen sind in den macOS-Systemeinstellungen blockiert.',
      default: 'Die Berechtigung für Mitteilungen wurde noch nicht angefordert.',
      notGranted:
        'Die Berechtigung für Mitteilungen wurde nicht erteilt. Erlaube Quillfen Terminal in den macOS-Systemeinstellungen.',
    },
    test: {
      title: 'Quillfen-Alarmtest',
      subtitle: 'Desktop-Alarme funktionieren',
      body: 'Ton- und Zustellungseinstellungen gelten für echte Terminal- und Agent-Alarme.',
    },
  },
  shortcuts: {
    instructions:
      'Klicke auf ein Feld und drücke einen Kurzbefehl. Befehle verwenden direkte macOS-Tastenkombinationen; es gibt keinen Präfixmodus.',
  },
  connections: {
    deviceAccessDescription: 'Die letzte identifizierte Verbindung jedes Geräts seit dem Start des Dienstes.',
    unknownDevice: 'Unbekanntes Gerät',
    unknownClient: 'Unbekannter Client',
    unknownTime: 'Unbekannte Zeit',
    unknownId: 'unbekannt',
    connectedNow: 'Jetzt verbunden',
    disconnected: 'Getrennt',
    rejected: 'Abgelehnt: {{reason}}',
    incompatibleClient: 'inkompatibler Client',
    deviceId: 'ID {{id}}',
    noAttempts: 'Noch keine Verbindungsversuche identifizierter Geräte.',
    savedServersDescription: 'Rechner, mit denen sich diese Desktop-App verbinden kann.',
    serverSettings: 'Servereinstellungen',
    noServers: 'Keine gesicherten Remote-Server.',
    syncHelperMissing: 'Signiertes Hilfsprogramm nicht installiert',
    checking: 'Wird geprüft …',
    syncing: 'Wird synchronisiert …',
    syncNow: 'Synchronisieren',
  },
  application: {
    usageDataDescription:
      'Teilt nur eine zufällige Installations-ID, die Quillfen-Version, das Betriebssystem, die Prozessorarchitektur und den Zeitpunkt der Nutzung oder Aktualisierung mit PostHog in den USA. Terminal-, Server-, Datei- und Browserinhalte werden nie erfasst. Änderungen gelten sofort.',
    usageDataToggle: 'Pseudonyme Nutzungsdaten teilen',
    fileAccessDescription:
      'Füge Quillfen Service zum Festplattenvollzugriff hinzu, damit Agenten in Quillfen deine Projektdateien durchsuchen und mit ihnen arbeiten können. Du kannst die geführte Einrichtung jederzeit erneut starten.',
    setUpAccess: 'Zugriff einrichten …',
    fileCacheDescription:
      'In lokalen Apps geöffnete Dateien werden 24 Stunden lang wiederverwendet und dann entfernt, wenn die App das nächste Mal auf den Cache zugreift.',
    clearCache: 'Cache leeren',
    fileCacheCleared: 'Cache geöffneter Remote-Dateien geleert',
    updatesDescription:
      'Prüfe den signierten Release-Feed und entscheide, ob du ein verfügbares Update herunterladen möchtest.',
    checking: 'Wird geprüft …',
    checkForUpdates: 'Nach Updates suchen …',
    productGuideDescription: 'Lass dir Server, Workspaces, Agenten und Panes noch einmal zeigen.',
    showGuide: 'Einführung zeigen',
    browserGuideDescription: 'Sieh dir an, was der Quillfen-Browser mit deinen Agenten kann.',
    terminateDescription:
      'Alle lokalen Terminal-Sessions endgültig beenden, den Hintergrunddienst stoppen und die App schließen.',
    confirmTerminate:
      'Alle lokalen Terminal-Sessions beenden, den Quillfen-Hintergrunddienst stoppen und die App schließen? Laufende Prozesse werden endgültig beendet.',
    terminating: 'Wird beendet …',
    terminateAndQuit: 'Alles beenden …',
  },
  server: {
    addTitle: 'SSH-Server hinzufügen',
    editTitle: 'SSH-Server bearbeiten',
    discover: 'Im LAN suchen',
    discovering: 'Das LAN wird durchsucht …',
    name: 'Name',
    host: 'Host',
    port: 'Port',
    username: 'Benutzername',
    identityHeading: '1. Serveridentität',
    identityDescription: 'Prüfe, ob dies der Server ist, den du erreichen wolltest.',
    verifiedHostKey: 'Geprüfter Host-Schlüssel',
    scanHostKeys: 'Host-Schlüssel abfragen',
    scanning: 'Wird abgefragt …',
    scanAgain: 'Erneut abfragen',
    fingerprintHint:
      'Bevorzuge ED25519, wenn verfügbar. Bestätige den Fingerabdruck vor dem Sichern auf dem Server mit <code>{{command}}</code>.',
    loginHeading: '2. Anmeldung',
    loginDescription: 'Wähle, wie sich der obige Benutzer authentifiziert, nachdem der Server geprüft wurde.',
    identityFile: 'Identitätsdatei (nur dieser Mac)',
    proxyJump: 'ProxyJump (nur dieser Mac)',
    credential: 'Zugangsdaten',
    password: 'Passwort',
    keepSavedCredential: 'Leer lassen, um die gesicherten Zugangsdaten zu behalten',
    showPassword: 'Passwort zeigen',
    hidePassword: 'Passwort ausblenden',
    privateKey: 'Privater Schlüssel (PEM)',
    syncKeychain: 'Zugangsdaten mit iCloud-Schlüsselbund synchronisieren',
    syncKeychainUnavailable:
      'Zugangsdaten mit iCloud-Schlüsselbund synchronisieren (signiertes Hilfsprogramm nicht verfügbar)',
    noHostKeys: 'Es wurden keine unterstützten Host-Schlüssel zurückgegeben.',
    rollbackFailed: '{{error}} Auch das Zurücksetzen der Zugangsdaten ist fehlgeschlagen: {{cleanupError}}',
    credentialKinds: {
      systemAgent: 'SSH-Agent/-Konfiguration des Systems',
      deviceKey: 'Obige Identitätsdatei',
      keychainPassword: 'Passwort im Schlüsselbund',
      keychainKey: 'Privater Schlüssel im Schlüsselbund',
    },
  },
  errors: {
    homepageInvalid: 'Die Browser-Startseite muss eine gültige Webadresse sein.',
    homepageScheme: 'Die Browser-Startseite muss HTTP oder HTTPS verwenden.',
    homepageTooLong: 'Die Browser-Startseite ist zu lang.',
  },
}
