/*
 * Supplies the French wording for connection states, terminal panes, search, toasts, service
 * updates, notifications and folder choice, as one constant object without logic. The path of
 * nested keys leads to a text: shell.toast.dismiss names one string here. i18n.ts looks a path up
 * in the language of the moment, turns to English where French has no text, and only then fills
 * the double-brace placeholders from the caller's values. Keys and placeholder names are therefore
 * a contract with the callers, while the words around them can change freely.
 */
import type { Catalog } from '../catalog'

/**
 * Keys ending in _one, _many and _other are one text, asked for without the suffix and with a
 * count. French takes _one for 0, 1 and 1.5, _many for whole millions and _other for the rest, so
 * titleMany gives "1 fichier", "1000000 de fichiers" and "5 fichiers". Keep all three even where
 * they read alike, as in minutes: a missing form is answered in English, not by its neighbour.
 * titleOne is no plural form; it takes a name. Durations such as 10 minutes, 24 hours and 14 days
 * are plain words that no value updates. Texts with strong or code tags are meant for textPieces.
 */
export const shell: Catalog<'fr'>['shell'] = {
  connection: {
    connecting: 'Connexion à {{machine}}…',
    reconnecting: 'Reconnexion à {{machine}}…',
    detachedSessions:
      'Les terminaux et les agents continuent de fonctionner sur la machine et se rattachent après la reconnexion.',
    retryingAutomatically: 'Nouvelles tentatives automatiques en arrière-plan.',
    notConnected: {
      title: 'Non connecté à {{machine}}',
      detail:
        'Reconnectez-vous pour continuer. Les terminaux et les agents continuent de fonctionner sur la machine et se rattachent après la reconnexion.',
    },
    lockedKey: {
      title: 'La clé SSH est verrouillée',
      detail:
        'La clé SSH est protégée par une phrase secrète et aucun agent SSH ne l’a chargée. Déverrouillez-la avec ssh-add dans un terminal sur cet ordinateur, puis réessayez.',
    },
    authentication: {
      title: 'Échec de l’authentification SSH',
      detail:
        'Le point d’accès enregistré a été atteint, mais son identifiant SSH a été refusé. Choisissez ou synchronisez un autre identifiant.',
    },
    hostKey: {
      title: 'L’identité de l’hôte SSH a changé',
      detail:
        'La connexion a été bloquée. Vérifiez l’ancienne et la nouvelle empreinte par un canal de confiance avant de mettre à jour ce profil.',
    },
    otherService: {
      title: '{{machine}} répond avec un autre service',
      detail:
        'Le serveur a sans doute été réinstallé, ou une autre machine a maintenant son adresse. Si vous vous y attendiez, oubliez le serveur et ajoutez-le à nouveau.',
    },
    install: {
      title: 'Installation du service distant requise',
      detail:
        'L’artefact signé du service est absent, incompatible ou n’a pas pu être installé pour cet hôte.',
    },
    appUpdate: {
      title: 'Mise à jour de Quillfen Terminal requise',
      detail:
        'Cette machine exécute un service plus récent. Mettez l’app à jour, puis reconnectez-vous ; le service n’est jamais rétrogradé.',
    },
    notInstalled: {
      title: '{{machine}} n’a pas le service Quillfen',
      detail:
        'Vos terminaux et vos agents s’y exécutent dans ce programme. Reconnectez-vous pour l’installer.',
    },
    serviceUpdate: {
      title: 'Mise à jour du service requise',
      detail:
        'Les versions de l’app et du service ne correspondent pas. Reconnectez-vous pour examiner la mise à jour.',
    },
    credential: {
      title: 'Identifiant indisponible',
      detail:
        'Le profil est disponible, mais son identifiant du trousseau n’est pas encore arrivé sur ce Mac.',
    },
    offline: {
      title: '{{machine}} est hors ligne',
      detail:
        'Le pont SSH ou celui du service est indisponible. Les terminaux et les agents continuent de fonctionner sur la machine et se rattachent après la reconnexion.',
    },
  },
  windowFailure: {
    title: 'Impossible d’afficher {{machine}}',
    detail:
      'La fenêtre a rencontré un élément qu’elle ne peut pas dessiner. Les terminaux et les agents continuent de fonctionner sur la machine. Réessayez ou choisissez une autre machine.',
  },
  terminal: {
    missingPath: 'Aucun fichier à cet emplacement',
    openLinkFailed: 'Impossible d’ouvrir le lien',
    awaitingFolder: 'En attente d’une réponse du dossier de ce terminal…',
    fitFailed: 'Impossible d’ajuster le terminal',
    dragToMove: 'Faites glisser pour déplacer {{name}}',
    maximize: 'Agrandir le volet du terminal',
    maximizeWithShortcut: 'Agrandir le volet du terminal ({{shortcut}})',
    closePane: 'Fermer le volet du terminal',
    inputLabel: 'Saisie du terminal pour {{name}}',
    scrollToLatest: 'Aller à la dernière sortie',
    scrollToLatestLabel: 'Aller à la dernière sortie du terminal',
    untitledTab: 'Onglet',
    dropUpload: {
      titleOne: 'Envoyer « {{name}} » vers ce serveur ?',
      titleMany_one: 'Envoyer {{count}} fichier vers ce serveur ?',
      titleMany_many: 'Envoyer {{count}} de fichiers vers ce serveur ?',
      titleMany_other: 'Envoyer {{count}} fichiers vers ce serveur ?',
      detail:
        'Ce terminal s’exécute sur le serveur et ne peut pas ouvrir les fichiers de cet ordinateur. Quillfen envoie d’abord ce que vous avez déposé, puis saisit les chemins du serveur.',
      temporary: 'Dossier temporaire',
      temporaryDetail: 'Un dossier privé sur le serveur. Ses fichiers sont supprimés après 24 heures.',
      pane: 'Dossier du volet',
      paneDetail:
        'Le dossier dans lequel ce volet s’est ouvert. Un fichier du même nom n’est pas remplacé ; l’envoi s’arrête.',
      paneUnavailable: 'Le dossier de ce volet est inconnu.',
      uploadToPane: 'Envoyer vers le dossier du volet',
      uploadToTemporary: 'Envoyer vers le dossier temporaire',
      failed: 'Impossible d’envoyer les fichiers déposés',
      foldersSkipped_one: '{{count}} dossier n’a pas été envoyé',
      foldersSkipped_many: '{{count}} de dossiers n’ont pas été envoyés',
      foldersSkipped_other: '{{count}} dossiers n’ont pas été envoyés',
      foldersSkippedDetail:
        'Seuls les fichiers peuvent être envoyés. Déposez plutôt les fichiers contenus dans le dossier.',
    },
    search: {
      label: 'Rechercher dans la sortie du terminal',
      placeholder: 'Rechercher',
      previous: 'Résultat précédent',
      next: 'Résultat suivant',
      close: 'Fermer la recherche',
    },
    review: {
      show_one: 'Afficher {{count}} surface de revue connectée',
      show_many: 'Afficher {{count}} de surfaces de revue connectées',
      show_other: 'Afficher {{count}} surfaces de revue connectées',
      underReview: 'En revue',
      open: '{{detail}} · Ouverte',
      closed: '{{detail}} · Fermée',
      disconnect: 'Déconnecter la revue',
      disconnectNamed: 'Déconnecter {{name}}',
      disconnected: 'Ce terminal n’est plus connecté à l’agent qui le passait en revue.',
    },
  },
  launch: {
    starting: 'Démarrage de Quillfen Terminal',
    taglineFirst: 'Votre travail, vos agents et vos terminaux.',
    taglineSecond: 'Réunis au même endroit.',
    preparing: 'Préparation de votre espace de travail',
  },
  transcription: {
    reminder: 'L’enregistrement est limité à 10 minutes.',
    endingSoon: 'L’enregistrement s’arrêtera automatiquement dans 1 minute.',
    limitReached: 'Limite de 10 minutes atteinte. Transcription de l’enregistrement…',
    failed: 'Échec de la transcription.',
    unloaded: 'Le modèle de transcription a été déchargé.',
    downloadFailed: 'Échec du téléchargement du modèle.',
    downloadFirst: 'Téléchargez d’abord Whisper Small dans Réglages › Dictée.',
    loadingModel: 'Chargement du modèle vocal…',
    preparingMicrophone: 'Préparation du micro…',
    transcribing: 'Transcription…',
    microphoneBlocked: 'L’accès au micro est bloqué dans les réglages Confidentialité et sécurité de macOS.',
    noMicrophone:
      'Aucun micro n’a été trouvé. Connectez-en un ou choisissez une autre entrée dans Réglages › Dictée.',
    allowMicrophone:
      'L’accès au micro est bloqué. Autorisez Quillfen Terminal dans les réglages Confidentialité et sécurité de macOS.',
    microphoneFailed: 'Impossible d’accéder au micro.',
    tooShort: 'L’enregistrement est trop court.',
    noSpeech: 'Aucune parole n’a été détectée.',
    inputLevel: 'Niveau d’entrée du micro',
    insert: 'Insérer',
    transcribeAndInsert: 'Transcrire et insérer',
    cancel: 'Annuler la transcription',
  },
  search: {
    placeholder: 'Rechercher sessions, historique, fichiers et réglages',
    searchingFiles: 'Recherche de fichiers…',
    topHit: 'Meilleur résultat',
    noMatches: 'Aucun résultat',
    nothingOpen: 'Aucune session ouverte ni conversation récente',
    notConnected: 'Connectez une machine pour rechercher des sessions et des fichiers',
    untitledConversation: 'Conversation sans titre',
    terminalSubtitle: 'Terminal · {{workspace}}',
    agentTab: 'Agents › {{tab}}',
    serverConnected: 'Connecté · {{detail}}',
    ask: {
      subtitle: 'Demander à {{agent}} · nouvelle session dans {{workspace}}',
      notInstalled: 'Aucun agent installé · Configurez-en un dans Gestion des agents › Agents et reprise',
      notEnabled:
        'Aucun agent activé pour Quick Ask · Activez-en un dans Gestion des agents › Agents et reprise',
      checking: 'Vérification des agents installés…',
      agent: 'Agent',
    },
    groups: {
      session: 'Sessions',
      server: 'Serveurs',
      history: 'Historique des agents',
      file: 'Fichiers',
      command: 'Commandes et réglages',
      web: 'Web et questions',
    },
    hints: {
      resume: 'Reprendre',
      run: 'Exécuter',
      goTo: 'Aller à',
      search: 'Rechercher',
      ask: 'Demander',
      connect: 'Se connecter',
    },
    footer: {
      open: '↵ Ouvrir',
      nextGroup: '⇥ Groupe suivant',
      prefixes: {
        command: 'commandes',
        session: 'sessions',
        history: 'historique',
        file: 'fichiers',
      },
    },
  },
  toast: {
    stack: 'Messages système',
    showItems_one: 'Afficher {{count}} élément',
    showItems_many: 'Afficher {{count}} d’éléments',
    showItems_other: 'Afficher {{count}} éléments',
    dismiss: 'Ignorer le message',
  },
  serviceUpdate: {
    install: {
      eyebrow: 'Service Quillfen',
      title: 'Installer le service Quillfen',
      introduction:
        '{{machine}} n’a pas encore le service Quillfen. Vos terminaux et vos agents s’y exécutent dans ce programme.',
      consequence: 'Il est installé dans votre dossier de départ, pour votre seul compte.',
      confirm: 'Installer le service',
      progressTitle: 'Installation du service Quillfen',
      progressDetail:
        'Installation du service sur {{machine}}, puis connexion. Sur une ligne lente, cela prend quelques minutes.',
    },
    migration: {
      title: 'Le stockage des sessions de terminal doit changer',
      introduction:
        'Nous sommes désolés. Les versions précédentes de Quillfen conservaient les fichiers de connexion des terminaux dans le stockage temporaire de macOS, où le système peut les supprimer alors qu’une session est encore en cours.',
      consequence:
        'La mise à jour de {{machine}} déplace toutes les connexions de session restantes dans le stockage protégé de l’application Quillfen avant la reconnexion. Les terminaux et les agents existants restent actifs. Les sessions dont les fichiers temporaires ont déjà été supprimés ne peuvent pas être récupérées.',
      confirm: 'Mettre à jour et déplacer',
    },
    normal: {
      title: 'Mettre à jour le service Quillfen',
      introduction:
        '{{machine}} nécessite une mise à jour du service Quillfen avant que cette app puisse se connecter.',
      consequence: 'Les terminaux et les agents en cours resteront actifs pendant la reconnexion du service.',
      confirm: 'Mettre à jour le service',
    },
  },
  notifications: {
    update: {
      title: 'Une nouvelle version est disponible',
      body: 'Quillfen {{version}} est prête à être installée.',
      source: 'Mise à jour de Quillfen',
      install: 'Mettre à jour',
      skip: 'Ignorer cette version',
    },
    loadFailed: 'Impossible de charger les notifications. Veuillez réessayer.',
    markFailed: 'Impossible de charger les notifications ou de les marquer comme lues. Veuillez réessayer.',
    view: 'Voir les notifications',
    dismiss: 'Ignorer la notification',
    paneClosed: 'Volet fermé',
    merged_one: '{{label}} · +{{count}} autre',
    merged_many: '{{label}} · +{{count}} autres',
    merged_other: '{{label}} · +{{count}} autres',
    today: 'Aujourd’hui',
    yesterday: 'Hier',
    closedPane: {
      title: 'Ce volet n’est plus ouvert',
      detail: 'Le volet auquel cette notification renvoie a été fermé.',
    },
    source: {
      workflow: 'Workflow · {{name}}',
      agent: 'Agent',
    },
    actions: {
      openPane: 'Ouvrir le volet',
      openRun: 'Ouvrir l’exécution',
      openSettings: 'Ouvrir les réglages',
      addNoDaemon: 'Ajouter --no-daemon',
    },
    missed: {
      title_one: '{{count}} notification Quillfen',
      title_many: '{{count}} de notifications Quillfen',
      title_other: '{{count}} notifications Quillfen',
      subtitle: 'Notifications non lues',
      body: 'Vous avez manqué des notifications. Ouvrez les notifications pour les consulter.',
    },
    time: {
      justNow: 'maintenant',
      minutes_one: '{{count}} min',
      minutes_many: '{{count}} min',
      minutes_other: '{{count}} min',
      hours_one: '{{count}} h',
      hours_many: '{{count}} h',
      hours_other: '{{count}} h',
    },
    history: {
      title: 'Notifications',
      subtitle: '{{machine}} · 14 derniers jours',
      close: 'Fermer les notifications',
      empty: 'Aucune notification',
      emptyDetail:
        'Les messages envoyés ces 14 derniers jours par les Workflows, les agents et <code>quilfen notify</code> apparaissent ici.',
    },
  },
  workspaceFolder: {
    chooseOn: 'Choisir un espace de travail sur {{machine}}',
    changeOn: 'Changer le dossier de l’espace de travail sur {{machine}}',
    changeFor: 'Changer le dossier de {{name}}',
    newWorkspace: 'Nouvel espace de travail',
    nameFirst: 'Nommez l’espace de travail avant de choisir son dossier principal.',
    browsingOn: 'Dossiers de <strong>{{machine}}</strong>',
    close: 'Fermer le sélecteur de dossier',
    nameLabel: 'Nom de l’espace de travail',
    namePlaceholder: 'ex. : refonte de l’API',
    chooseDirectory: 'Choisir le dossier principal',
    mainDirectory: 'Dossier principal',
    noDirectory: 'Choisissez un dossier',
    creating: 'Création…',
    useFolder: 'Utiliser ce dossier',
    create: 'Créer l’espace de travail',
    recovery: {
      title: 'Dossier de l’espace de travail introuvable',
      detail:
        'Le dossier de <strong>{{name}}</strong> n’est plus disponible. Choisissez un nouveau dossier pour continuer, ou supprimez cet espace de travail.',
      delete: 'Supprimer l’espace de travail',
      choose: 'Choisir un dossier',
    },
  },
  permissionGuide: {
    windowTitle: 'Autorisations de Quillfen',
    title: 'Ajouter Quillfen Service',
    permission: 'Accès complet au disque',
    dragInstruction: 'Faites glisser la carte ci-dessous dans la liste des apps des Réglages, à droite.',
    dragHint: 'Glisser-déposer',
    dropHere: 'Ici',
    toggleInstruction: 'Une fois le service dans la liste, activez son interrupteur.',
    reopenSettings: 'Rouvrir les Réglages',
    done: 'Configuration terminée',
  },
}
