/*
 * Holds French text for the application menu, dialogs, quit confirmation, update notices, agent
 * service status, alarms and file transfers. It is plain data with no logic: callers pick an entry
 * by key and fill its {{...}} placeholders with runtime values. The type-only import disappears at
 * runtime and serves just to check this object against the shared catalog shape.
 */
import type { Catalog } from '../catalog'

/**
 * The annotation ties this object to the catalog's main section, so a key that does not fit that
 * type is a compile error here. Placeholder names are part of the contract with the caller and
 * must stay untranslated, though they may move within a sentence. For example, updates.available
 * with name "Quillfen" and version "2.0" reads "Quillfen 2.0 est disponible." The typographic
 * apostrophe ’ is used throughout the text; a straight one would end the single-quoted literal
 * unless escaped.
 */
export const main: Catalog<'fr'>['main'] = {
  menu: {
    about: 'À propos de {{name}}',
    checkForUpdates: 'Rechercher des mises à jour…',
    hide: 'Masquer {{name}}',
    hideOthers: 'Masquer les autres',
    showAll: 'Tout afficher',
    quit: 'Quitter {{name}}',
    file: 'Fichier',
    openAsWorkspace: 'Ouvrir un fichier ou dossier comme espace de travail…',
    closeView: 'Fermer la vue',
    edit: 'Édition',
    undo: 'Annuler',
    redo: 'Rétablir',
    cut: 'Couper',
    copy: 'Copier',
    paste: 'Coller',
    pasteAndMatchStyle: 'Coller et adapter le style',
    delete: 'Supprimer',
    selectAll: 'Tout sélectionner',
    view: 'Présentation',
    zoomIn: 'Zoom avant',
    zoomOut: 'Zoom arrière',
    actualSize: 'Taille réelle',
    toggleFullScreen: 'Activer/désactiver le plein écran',
    window: 'Fenêtre',
    minimize: 'Placer dans le Dock',
    zoom: 'Réduire/agrandir',
    bringAllToFront: 'Tout ramener au premier plan',
  },
  dialogs: {
    openWorkspaceFailed: {
      title: 'Impossible d’ouvrir l’espace de travail',
      detail: 'Le fichier ou dossier sélectionné n’a pas pu être lu.',
    },
    choosePath: {
      replaceQuestion: 'Ce fichier existe déjà. Voulez-vous le remplacer ?',
    },
    downloadToLocal: {
      title: 'Télécharger en local',
    },
    uploadToRemote: {
      title: 'Envoyer vers le serveur',
      button: 'Envoyer',
    },
    agentLink: {
      title: 'Ouvrir le lien de l’agent',
      message: 'Où voulez-vous ouvrir ce lien ?',
      quillfenBrowser: 'Navigateur Quillfen',
      defaultBrowser: 'Navigateur par défaut',
    },
    fileNotFound: {
      title: 'Fichier introuvable',
      message: 'Le fichier est introuvable.',
    },
  },
  openElsewhere: '{{name}} est ouvert sur un autre écran. Quittez-le là-bas pour l’ouvrir ici.',
  quit: {
    message: 'Quitter {{name}} ?',
    detail:
      'Les sessions de terminal continuent de s’exécuter dans le service en arrière-plan. Si macOS redémarre, s’éteint ou installe une mise à jour, toutes les sessions de terminal de ce Mac seront fermées.',
    transfers: 'Les transferts de fichiers en cours seront annulés.',
    confirm: 'Quitter',
  },
  updates: {
    unsupported: 'Les mises à jour sont disponibles dans les versions macOS empaquetées.',
    notHere: '{{name}} ne peut pas se mettre à jour ici. Mettez-le à jour comme vous l’avez installé.',
    upToDate: '{{name}} est à jour.',
    available: '{{name}} {{version}} est disponible.',
    availableDetail:
      'Le téléchargement se fait en arrière-plan. Vos sessions de terminal persistantes resteront disponibles pendant le redémarrage.',
    download: 'Télécharger la mise à jour',
    checkFailed: 'Impossible de rechercher des mises à jour.',
    unknownError: 'Erreur de mise à jour inconnue',
  },
  agentService: {
    connected: 'Le service Quillfen connecté fournit MCP {{mcp}}.',
    notInstalled: 'Installez le service Quillfen local avant d’ajouter des intégrations d’agent.',
    clientUpdateRequired:
      'Le service {{service}} est plus récent que Quillfen Terminal {{client}} ; mettez d’abord à jour le client.',
    updateRequired:
      'Le service {{service}} doit être mis à jour pour MCP {{mcp}} (installé : {{installed}}).',
    legacy: 'ancien',
    readyWithMcp: 'Le service {{service}} avec MCP {{mcp}} est prêt.',
    unverified: 'La version du service installé n’a pas pu être vérifiée.',
    ready: 'Le service {{service}} est prêt.',
  },
  alarms: {
    suppressed: 'L’app est au premier plan : le réglage de distribution a donc bloqué cette alarme.',
    unsupported: 'Les notifications natives ne sont pas prises en charge dans cet environnement.',
    unconfirmed:
      'macOS n’a pas confirmé l’envoi de la notification. Vérifiez que les notifications sont autorisées et que l’app est signée.',
  },
  machines: {
    left: 'La fenêtre affiche maintenant une autre machine ; cette action n’a donc pas été effectuée.',
  },
  transfers: {
    uploadCanceled: 'Envoi annulé. Le fichier distant incomplet a été supprimé.',
    destinationExists: 'Un fichier existe déjà à l’emplacement « {{path}} ».',
  },
}
