/*
 * Holds the German texts for the application menu, the native-style dialogs, quitting, updates,
 * the agent service, alarms, machine switches and file transfers. Nothing is computed here; the
 * code that shows a text picks it by key and supplies the values for its {{…}} markers. Unlike the
 * tour texts, these strings contain no $t(…) references, so each one can be reworded without
 * looking at another section. The type taken from Catalog for 'de' ties the keys to the shared
 * catalog type.
 */
import type { Catalog } from '../catalog'

/**
 * Values go inside the sentence because German word order moves them: {{name}} comes last in "Über
 * Quillfen" but first in "Quillfen ausblenden", so joining a fixed verb and a name in code would
 * not work. A marker's name must stay as it is, while its position may change; service 3, mcp 2
 * and installed 1 turn updateRequired into "Dienst 3 muss für MCP 2 aktualisiert werden
 * (installiert: 1)." Menu labels use the terms macOS itself uses in German, such as "Ablage",
 * "Widerrufen" and "Einsetzen", so a more literal translation would stand out beside other apps.
 */
export const main: Catalog<'de'>['main'] = {
  menu: {
    about: 'Über {{name}}',
    checkForUpdates: 'Nach Updates suchen …',
    hide: '{{name}} ausblenden',
    hideOthers: 'Andere ausblenden',
    showAll: 'Alle einblenden',
    quit: '{{name}} beenden',
    file: 'Ablage',
    openAsWorkspace: 'Datei oder Ordner als Workspace öffnen …',
    closeView: 'Ansicht schließen',
    edit: 'Bearbeiten',
    undo: 'Widerrufen',
    redo: 'Wiederholen',
    cut: 'Ausschneiden',
    copy: 'Kopieren',
    paste: 'Einsetzen',
    pasteAndMatchStyle: 'Einsetzen und Stil anpassen',
    delete: 'Löschen',
    selectAll: 'Alles auswählen',
    view: 'Darstellung',
    zoomIn: 'Vergrößern',
    zoomOut: 'Verkleinern',
    actualSize: 'Originalgröße',
    toggleFullScreen: 'Vollbildmodus ein/aus',
    window: 'Fenster',
    minimize: 'Im Dock ablegen',
    zoom: 'Zoomen',
    bringAllToFront: 'Alle nach vorne bringen',
  },
  dialogs: {
    openWorkspaceFailed: {
      title: 'Workspace konnte nicht geöffnet werden',
      detail: 'Die ausgewählte Datei oder der ausgewählte Ordner konnte nicht gelesen werden.',
    },
    choosePath: {
      replaceQuestion: 'Diese Datei existiert bereits. Möchtest du sie ersetzen?',
    },
    downloadToLocal: {
      title: 'Lokal herunterladen',
    },
    uploadToRemote: {
      title: 'Auf Remote hochladen',
      button: 'Hochladen',
    },
    agentLink: {
      title: 'Agent-Link öffnen',
      message: 'Wo möchtest du diesen Link öffnen?',
      quillfenBrowser: 'Quillfen-Browser',
      defaultBrowser: 'Standardbrowser',
    },
    fileNotFound: {
      title: 'Datei nicht gefunden',
      message: 'Die Datei konnte nicht gefunden werden.',
    },
  },
  openElsewhere: '{{name}} ist auf einem anderen Display geöffnet. Beende es dort, um es hier zu öffnen.',
  quit: {
    message: '{{name}} beenden?',
    detail:
      'Terminal-Sessions laufen im Hintergrunddienst weiter. Wenn macOS neu startet, herunterfährt oder ein Update installiert, werden alle Terminal-Sessions auf diesem Mac geschlossen.',
    transfers: 'Laufende Dateiübertragungen werden abgebrochen.',
    confirm: 'Beenden',
  },
  updates: {
    unsupported: 'Updates sind in paketierten macOS-Builds verfügbar.',
    notHere:
      '{{name}} kann sich hier nicht selbst aktualisieren. Aktualisiere es so, wie du es installiert hast.',
    upToDate: '{{name}} ist auf dem neuesten Stand.',
    available: '{{name}} {{version}} ist verfügbar.',
    availableDetail:
      'Der Download läuft im Hintergrund. Deine dauerhaften Terminal-Sessions bleiben während des Neustarts verfügbar.',
    download: 'Update laden',
    checkFailed: 'Es konnte nicht nach Updates gesucht werden.',
    unknownError: 'Unbekannter Update-Fehler',
  },
  agentService: {
    connected: 'Der verbundene Quillfen-Dienst stellt MCP {{mcp}} bereit.',
    notInstalled: 'Installiere den lokalen Quillfen-Dienst, bevor du Agent-Integrationen hinzufügst.',
    clientUpdateRequired:
      'Dienst {{service}} ist neuer als Quillfen Terminal {{client}}; aktualisiere zuerst den Client.',
    updateRequired:
      'Dienst {{service}} muss für MCP {{mcp}} aktualisiert werden (installiert: {{installed}}).',
    legacy: 'veraltet',
    readyWithMcp: 'Dienst {{service}} mit MCP {{mcp}} ist bereit.',
    unverified: 'Die installierte Dienstversion konnte nicht überprüft werden.',
    ready: 'Dienst {{service}} ist bereit.',
  },
  alarms: {
    suppressed:
      'Die App ist im Vordergrund, daher wurde dieser Alarm durch die Zustellungseinstellung unterdrückt.',
    unsupported: 'Native Mitteilungen werden in dieser Umgebung nicht unterstützt.',
    unconfirmed:
      'macOS hat die Zustellung der Mitteilung nicht bestätigt. Prüfe die Berechtigung für Mitteilungen und ob die App codesigniert ist.',
  },
  machines: {
    left: 'Das Fenster zeigt inzwischen einen anderen Rechner, deshalb wurde dies nicht ausgeführt.',
  },
  transfers: {
    uploadCanceled: 'Upload abgebrochen. Die unvollständige Remote-Datei wurde entfernt.',
    destinationExists: 'Unter „{{path}}“ existiert bereits eine Datei.',
  },
}
