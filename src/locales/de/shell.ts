/*
 * Supplies the German wording for the connection, terminal, search, dictation, notification,
 * service update and workspace folder parts of the app, as one nested object of plain strings with
 * no logic of its own. A text is found by its key path, so connection.offline.title leads to the
 * offline heading, and values such as the machine name are filled into the double-brace slots when
 * the text is shown. The import is type-only and vanishes at compile time, so loading this catalog
 * pulls in no other module. Its one job is to let the compiler hold the object against the shared
 * catalog shape.
 */
import type { Catalog } from '../catalog'

/**
 * The annotation ties the keys to the shell section of the catalog type, so a key that type
 * doesn't know is rejected here, while the wording inside a string goes unchecked. Slot names such
 * as machine, count and shortcut are therefore not translated: a renamed slot would no longer
 * match the value passed in. Keys ending in _one and _other are plural forms picked by count: in
 * dropUpload, 1 gives "1 Datei auf diesen Server hochladen?" and 3 gives "3 Dateien auf diesen
 * Server hochladen?". Both forms stay even where German reads the same, as in time.minutes. Tags
 * inside a string belong to the text.
 */
export const shell: Catalog<'de'>['shell'] = {
  connection: {
    connecting: '{{machine}} wird verbunden …',
    reconnecting: '{{machine}} wird neu verbunden …',
    detachedSessions:
      'Terminals und Agenten laufen auf dem Rechner weiter und werden nach dem erneuten Verbinden wieder angehängt.',
    retryingAutomatically: 'Wird im Hintergrund automatisch erneut versucht.',
    notConnected: {
      title: '{{machine}} ist nicht verbunden',
      detail:
        'Verbinde dich erneut, um fortzufahren. Terminals und Agenten laufen auf dem Rechner weiter und werden nach dem erneuten Verbinden wieder angehängt.',
    },
    lockedKey: {
      title: 'SSH-Schlüssel ist gesperrt',
      detail:
        'Der SSH-Schlüssel ist mit einer Passphrase geschützt, und kein SSH-Agent hat ihn geladen. Entsperre ihn mit ssh-add in einem Terminal auf diesem Computer und versuche es dann erneut.',
    },
    authentication: {
      title: 'SSH-Authentifizierung fehlgeschlagen',
      detail:
        'Der gesicherte Endpunkt wurde erreicht, aber seine SSH-Zugangsdaten wurden abgelehnt. Wähle oder synchronisiere andere Zugangsdaten.',
    },
    hostKey: {
      title: 'SSH-Host-Identität hat sich geändert',
      detail:
        'Die Verbindung wurde blockiert. Prüfe den alten und den neuen Fingerabdruck über einen vertrauenswürdigen Kanal, bevor du dieses Profil aktualisierst.',
    },
    otherService: {
      title: '{{machine}} antwortet mit einem anderen Dienst',
      detail:
        'Der Server wurde wohl neu eingerichtet, oder ein anderer Rechner hat jetzt seine Adresse. Wenn du das erwartet hast, vergiss den Server und füge ihn neu hinzu.',
    },
    install: {
      title: 'Remote-Dienst muss installiert werden',
      detail:
        'Das signierte Dienst-Artefakt fehlt, ist nicht kompatibel oder konnte für diesen Host nicht installiert werden.',
    },
    appUpdate: {
      title: 'Update von Quillfen Terminal erforderlich',
      detail:
        'Auf diesem Rechner läuft ein neuerer Dienst. Aktualisiere die App und verbinde dich dann erneut. Der Dienst wird nie herabgestuft.',
    },
    notInstalled: {
      title: '{{machine}} hat keinen Quillfen-Dienst',
      detail:
        'In diesem Programm laufen dort deine Terminals und Agenten. Verbinde dich erneut, um es zu installieren.',
    },
    serviceUpdate: {
      title: 'Dienst-Update erforderlich',
      detail:
        'Die Versionen von App und Dienst stimmen nicht überein. Verbinde dich erneut, um das Update anzusehen.',
    },
    credential: {
      title: 'Zugangsdaten nicht verfügbar',
      detail:
        'Das Profil ist verfügbar, aber seine Zugangsdaten aus dem Schlüsselbund sind auf diesem Mac noch nicht angekommen.',
    },
    offline: {
      title: '{{machine}} ist offline',
      detail:
        'Die SSH- oder Dienstverbindung ist nicht verfügbar. Terminals und Agenten laufen auf dem Rechner weiter und werden nach dem erneuten Verbinden wieder angehängt.',
    },
  },
  windowFailure: {
    title: '{{machine}} lässt sich nicht anzeigen',
    detail:
      'Das Fenster ist auf etwas gestoßen, das es nicht darstellen kann. Terminals und Agenten laufen auf dem Rechner weiter. Versuche es erneut oder wähle einen anderen Rechner.',
  },
  terminal: {
    missingPath: 'Keine Datei unter diesem Pfad',
    openLinkFailed: 'Link konnte nicht geöffnet werden',
    awaitingFolder: 'Warten auf eine Antwort vom Ordner dieses Terminals …',
    fitFailed: 'Terminal konnte nicht eingepasst werden',
    dragToMove: 'Ziehen, um {{name}} zu bewegen',
    maximize: 'Terminal-Pane maximieren',
    maximizeWithShortcut: 'Terminal-Pane maximieren ({{shortcut}})',
    closePane: 'Terminal-Pane schließen',
    inputLabel: 'Terminal-Eingabe für {{name}}',
    scrollToLatest: 'Zur neuesten Ausgabe',
    scrollToLatestLabel: 'Zur neuesten Terminal-Ausgabe',
    untitledTab: 'Tab',
    dropUpload: {
      titleOne: '„{{name}}“ auf diesen Server hochladen?',
      titleMany_one: '{{count}} Datei auf diesen Server hochladen?',
      titleMany_other: '{{count}} Dateien auf diesen Server hochladen?',
      detail:
        'Dieses Terminal läuft auf dem Server und kann keine Dateien auf diesem Computer öffnen. Quillfen lädt zuerst hoch, was du abgelegt hast, und gibt dann die Serverpfade ein.',
      temporary: 'Temporärer Ordner',
      temporaryDetail: 'Ein privater Ordner auf dem Server. Seine Dateien werden nach 24 Stunden gelöscht.',
      pane: 'Pane-Ordner',
      paneDetail:
        'Der Ordner, in dem dieses Pane geöffnet wurde. Eine Datei mit demselben Namen wird nicht ersetzt; stattdessen stoppt der Upload.',
      paneUnavailable: 'Der Ordner dieses Panes ist unbekannt.',
      uploadToPane: 'In Pane-Ordner hochladen',
      uploadToTemporary: 'In temporären Ordner hochladen',
      failed: 'Abgelegte Dateien konnten nicht hochgeladen werden',
      foldersSkipped_one: '{{count}} Ordner wurde nicht hochgeladen',
      foldersSkipped_other: '{{count}} Ordner wurden nicht hochgeladen',
      foldersSkippedDetail:
        'Nur Dateien können hochgeladen werden. Lege stattdessen die Dateien aus dem Ordner ab.',
    },
    search: {
      label: 'Terminal-Ausgabe durchsuchen',
      placeholder: 'Suchen',
      previous: 'Vorheriger Treffer',
      next: 'Nächster Treffer',
      close: 'Suche schließen',
    },
    review: {
      show_one: '{{count}} verbundene Review-Ansicht zeigen',
      show_other: '{{count}} verbundene Review-Ansichten zeigen',
      underReview: 'Im Review',
      open: '{{detail}} · Offen',
      closed: '{{detail}} · Geschlossen',
      disconnect: 'Review trennen',
      disconnectNamed: '{{name}} trennen',
      disconnected: 'Dieses Terminal ist von seinem Review-Agenten getrennt.',
    },
  },
  launch: {
    starting: 'Quillfen Terminal wird gestartet',
    taglineFirst: 'Deine Arbeit, Agenten und Terminals.',
    taglineSecond: 'Alles an einem Ort.',
    preparing: 'Dein Workspace wird vorbereitet',
  },
  transcription: {
    reminder: 'Aufnahmen sind auf 10 Minuten begrenzt.',
    endingSoon: 'Die Aufnahme endet automatisch in 1 Minute.',
    limitReached: '10-Minuten-Limit erreicht. Die Aufnahme wird transkribiert …',
    failed: 'Transkription fehlgeschlagen.',
    unloaded: 'Das Transkriptionsmodell wurde entladen.',
    downloadFailed: 'Das Modell konnte nicht geladen werden.',
    downloadFirst: 'Lade zuerst Whisper Small unter „Einstellungen › Diktat“.',
    loadingModel: 'Sprachmodell wird geladen …',
    preparingMicrophone: 'Mikrofon wird vorbereitet …',
    transcribing: 'Wird transkribiert …',
    microphoneBlocked:
      'Der Mikrofonzugriff ist in den macOS-Einstellungen unter „Datenschutz & Sicherheit“ blockiert.',
    noMicrophone:
      'Es wurde kein Mikrofon gefunden. Schließe eines an oder wähle einen anderen Eingang unter „Einstellungen › Diktat“.',
    allowMicrophone:
      'Der Mikrofonzugriff ist blockiert. Erlaube Quillfen Terminal in den macOS-Einstellungen unter „Datenschutz & Sicherheit“.',
    microphoneFailed: 'Auf das Mikrofon konnte nicht zugegriffen werden.',
    tooShort: 'Die Aufnahme ist zu kurz.',
    noSpeech: 'Es wurde keine Sprache erkannt.',
    inputLevel: 'Mikrofon-Eingangspegel',
    insert: 'Einfügen',
    transcribeAndInsert: 'Transkribieren und einfügen',
    cancel: 'Transkription abbrechen',
  },
  search: {
    placeholder: 'Sessions, Verlauf, Dateien und Einstellungen durchsuchen',
    searchingFiles: 'Dateien werden durchsucht …',
    topHit: 'Toptreffer',
    noMatches: 'Keine Treffer',
    nothingOpen: 'Keine offenen Sessions und keine neueren Unterhaltungen',
    notConnected: 'Verbinde einen Rechner, um Sessions und Dateien zu durchsuchen',
    untitledConversation: 'Unterhaltung ohne Titel',
    terminalSubtitle: 'Terminal · {{workspace}}',
    agentTab: 'Agenten › {{tab}}',
    serverConnected: 'Verbunden · {{detail}}',
    ask: {
      subtitle: '{{agent}} fragen · neue Sitzung in {{workspace}}',
      notInstalled:
        'Kein Coding-Agent installiert · Richte einen unter Agent-Verwaltung › Agents & Fortsetzen ein',
      notEnabled:
        'Kein Agent für Quick Ask eingeschaltet · Schalte einen unter Agent-Verwaltung › Agents & Fortsetzen ein',
      checking: 'Installierte Agenten werden geprüft…',
      agent: 'Agent',
    },
    groups: {
      session: 'Sessions',
      server: 'Server',
      history: 'Agent-Verlauf',
      file: 'Dateien',
      command: 'Befehle & Einstellungen',
      web: 'Web & Fragen',
    },
    hints: {
      resume: 'Fortsetzen',
      run: 'Ausführen',
      goTo: 'Gehe zu',
      search: 'Suchen',
      ask: 'Fragen',
      connect: 'Verbinden',
    },
    footer: {
      open: '↵ Öffnen',
      nextGroup: '⇥ Nächste Gruppe',
      prefixes: {
        command: 'Befehle',
        session: 'Sessions',
        history: 'Verlauf',
        file: 'Dateien',
      },
    },
  },
  toast: {
    stack: 'Systemmeldungen',
    showItems_one: '{{count}} Objekt zeigen',
    showItems_other: '{{count}} Objekte zeigen',
    dismiss: 'Meldung ausblenden',
  },
  serviceUpdate: {
    install: {
      eyebrow: 'Quillfen-Dienst',
      title: 'Quillfen-Dienst installieren',
      introduction:
        '{{machine}} hat den Quillfen-Dienst noch nicht. In diesem Programm laufen dort deine Terminals und Agenten.',
      consequence: 'Er wird in deinem Benutzerordner installiert, nur für dein Konto.',
      confirm: 'Dienst installieren',
      progressTitle: 'Quillfen-Dienst wird installiert',
      progressDetail:
        'Der Dienst wird auf {{machine}} installiert und dann verbunden. Über eine langsame Leitung dauert das einige Minuten.',
    },
    migration: {
      title: 'Speicherort der Terminal-Sessions muss geändert werden',
      introduction:
        'Das tut uns leid. Frühere Quillfen-Versionen haben Verbindungsdateien der Terminals im temporären Speicher von macOS abgelegt, wo das System sie entfernen kann, während eine Session noch läuft.',
      consequence:
        'Wenn {{machine}} aktualisiert wird, werden alle noch bestehenden Session-Verbindungen vor dem erneuten Verbinden in den geschützten App-Speicher von Quillfen verschoben. Bestehende Terminals und Agenten bleiben aktiv. Sessions, deren temporäre Dateien bereits entfernt wurden, können nicht wiederhergestellt werden.',
      confirm: 'Aktualisieren und Sessions verschieben',
    },
    normal: {
      title: 'Quillfen-Dienst aktualisieren',
      introduction:
        '{{machine}} benötigt ein Update des Quillfen-Dienstes, bevor sich diese App verbinden kann.',
      consequence: 'Laufende Terminals und Agenten bleiben aktiv, während sich der Dienst neu verbindet.',
      confirm: 'Dienst aktualisieren',
    },
  },
  notifications: {
    update: {
      title: 'Eine neue Version ist verfügbar',
      body: 'Quillfen {{version}} kann installiert werden.',
      source: 'Quillfen-Update',
      install: 'Aktualisieren',
      skip: 'Diese Version überspringen',
    },
    loadFailed: 'Mitteilungen konnten nicht geladen werden. Versuche es erneut.',
    markFailed: 'Mitteilungen konnten nicht geladen oder als gelesen markiert werden. Versuche es erneut.',
    view: 'Mitteilungen anzeigen',
    dismiss: 'Mitteilung ausblenden',
    paneClosed: 'Pane geschlossen',
    merged_one: '{{label}} · +{{count}} weitere',
    merged_other: '{{label}} · +{{count}} weitere',
    today: 'Heute',
    yesterday: 'Gestern',
    closedPane: {
      title: 'Dieses Pane ist nicht mehr geöffnet',
      detail: 'Das Pane, auf das diese Mitteilung verweist, wurde geschlossen.',
    },
    source: {
      workflow: 'Workflow · {{name}}',
      agent: 'Agent',
    },
    actions: {
      openPane: 'Pane öffnen',
      openRun: 'Ausführung öffnen',
      openSettings: 'Einstellungen öffnen',
      addNoDaemon: '--no-daemon hinzufügen',
    },
    missed: {
      title_one: '{{count}} Quillfen-Mitteilung',
      title_other: '{{count}} Quillfen-Mitteilungen',
      subtitle: 'Ungelesene Mitteilungen',
      body: 'Du hast Mitteilungen verpasst. Öffne die Mitteilungen, um sie anzusehen.',
    },
    time: {
      justNow: 'jetzt',
      minutes_one: '{{count}} Min.',
      minutes_other: '{{count}} Min.',
      hours_one: '{{count}} Std.',
      hours_other: '{{count}} Std.',
    },
    history: {
      title: 'Mitteilungen',
      subtitle: '{{machine}} · letzte 14 Tage',
      close: 'Mitteilungen schließen',
      empty: 'Keine Mitteilungen',
      emptyDetail:
        'Workflows, Agenten und <code>quilfen notify</code>-Meldungen der letzten 14 Tage erscheinen hier.',
    },
  },
  workspaceFolder: {
    chooseOn: 'Workspace wählen ({{machine}})',
    changeOn: 'Workspace-Ordner ändern ({{machine}})',
    changeFor: 'Ordner für {{name}} ändern',
    newWorkspace: 'Neuer Workspace',
    nameFirst: 'Gib dem Workspace einen Namen, bevor du sein Hauptverzeichnis wählst.',
    browsingOn: 'Verzeichnisse: <strong>{{machine}}</strong>',
    close: 'Verzeichnisauswahl schließen',
    nameLabel: 'Workspace-Name',
    namePlaceholder: 'z. B. API-Redesign',
    chooseDirectory: 'Hauptverzeichnis wählen',
    mainDirectory: 'Hauptverzeichnis',
    noDirectory: 'Wähle ein Verzeichnis',
    creating: 'Wird erstellt …',
    useFolder: 'Diesen Ordner verwenden',
    create: 'Workspace erstellen',
    recovery: {
      title: 'Workspace-Ordner nicht gefunden',
      detail:
        'Der Ordner für <strong>{{name}}</strong> ist nicht mehr verfügbar. Wähle einen neuen Ordner, um fortzufahren, oder entferne diesen Workspace.',
      delete: 'Workspace löschen',
      choose: 'Neuen Ordner wählen',
    },
  },
  permissionGuide: {
    windowTitle: 'Quillfen-Berechtigungen',
    title: 'Quillfen Service hinzufügen',
    permission: 'Festplattenvollzugriff',
    dragInstruction: 'Ziehe die Karte unten auf die App-Liste rechts in den Einstellungen.',
    dragHint: 'Ziehen und ablegen',
    dropHere: 'Hier',
    toggleInstruction: 'Sobald er in der Liste steht, aktiviere seinen Schalter.',
    reopenSettings: 'Einstellungen erneut öffnen',
    done: 'Einrichtung abgeschlossen',
  },
}
