/*
 * Provides the French text of the settings interface, from tab names and row labels to hints,
 * confirmations, status messages and the SSH server form. The ids under tabs reappear as the
 * groups under rows, where each entry pairs a visible label with comma-separated keywords holding
 * synonyms and related terms. Longer texts sit in separate per-area sections below, next to the
 * server form and validation errors, which have no tab of their own. Everything is static data,
 * selected by key and completed with runtime values through {{...}} placeholders.
 */
import type { Catalog } from '../catalog'

/**
 * Keys ending in _one, _many and _other are plural forms chosen from count. In French, 0 and 1
 * take _one, 5 takes _other, and an exact million takes _many, which is why that form adds "de".
 * So a count of 5 in credentials.imported gives "5 identifiants importés." Keep the three forms
 * together, along with placeholder names, paired <kbd> and <code> tags, and the \n\n that splits a
 * confirmation into question and explanation. Some texts also depend on layout: "ci-dessous",
 * "ci-dessus" and the "1." and "2." headings must match the on-screen order.
 */
export const settings: Catalog<'fr'>['settings'] = {
  title: 'Réglages',
  sectionsLabel: 'Sections des réglages',
  tabs: {
    appearance: 'Apparence',
    customization: 'Personnalisation',
    terminal: 'Terminal',
    browser: 'Navigateur',
    transcribe: 'Dictée',
    paths: 'Chemins',
    alarms: 'Alarmes',
    shortcuts: 'Raccourcis',
    connections: 'Connexions',
    application: 'Application',
  },
  rows: {
    appearance: {
      language: {
        label: 'Langue',
        keywords: 'paramètres régionaux, traduction, langue de l’interface, langue d’affichage',
      },
      'color-theme': {
        label: 'Thème de couleurs',
        keywords: 'thème, mode sombre, mode clair, apparence',
      },
      'app-scale': {
        label: 'Échelle de l’app',
        keywords: 'zoom, échelle de l’interface, agrandir, réduire, plus grand, plus petit',
      },
      'interface-font': {
        label: 'Police de l’interface',
        keywords: 'police UI, police de caractères',
      },
      'interface-size': {
        label: 'Taille de l’interface',
        keywords: 'taille de police UI, taille du texte',
      },
      'editor-font': {
        label: 'Police de l’éditeur',
        keywords: 'police de code, chasse fixe, police de caractères',
      },
      'editor-size': {
        label: 'Taille de l’éditeur',
        keywords: 'taille de police de l’éditeur, taille du code',
      },
      'editor-line-height': {
        label: 'Hauteur de ligne',
        keywords: 'hauteur de ligne de l’éditeur, interligne',
      },
    },
    customization: {
      'quota-indicator': {
        label: 'Afficher l’usage des agents dans la barre d’état',
        keywords: 'barre d’état, quota, limite d’usage, indicateur d’usage, utilisation',
      },
      'quota-agent': {
        label: 'Agent',
        keywords: 'agent de la barre d’état, agent du quota',
      },
      'quota-periods': {
        label: 'Limites',
        keywords:
          '5 heures, limite hebdomadaire, période du quota, limite du modèle, limite hebdomadaire du modèle',
      },
      'quota-value': {
        label: 'Valeur affichée',
        keywords: 'utilisé, restant, affichage du quota',
      },
      agents: {
        label: 'Agents et reprise',
        description: 'Commandes de lancement, menu +, Quick Ask et reprise des agents installés',
        keywords:
          'agents, agent, reprise, resume, commande de lancement, quick ask, nouvel onglet, claude, codex, pi',
      },
    },
    terminal: {
      'default-shell': {
        label: 'Shell par défaut',
        keywords: 'chemin du shell, zsh, bash, fish',
      },
      scrollback: {
        label: 'Lignes d’historique',
        keywords: 'tampon de défilement, tampon d’historique, taille du tampon',
      },
      font: {
        label: 'Police du terminal',
        keywords: 'chasse fixe, police de caractères',
      },
      'font-size': {
        label: 'Taille de police',
        keywords: 'taille de police du terminal, taille du texte',
      },
      'line-height': {
        label: 'Hauteur de ligne',
        keywords: 'hauteur de ligne du terminal, interligne',
      },
      cursor: {
        label: 'Curseur',
        keywords: 'style du curseur, pavé, barre, souligné',
      },
      'scroll-speed': {
        label: 'Vitesse de défilement',
        keywords: 'molette, trackpad, défilement',
      },
      'retain-sessions': {
        label: 'Conserver les sessions après le départ du dernier client',
        keywords: 'conserver les sessions, sessions persistantes, sessions en arrière-plan',
      },
    },
    browser: {
      'agent-links': {
        label: 'Ouvrir les liens des agents',
        keywords: 'destination des liens, navigateur par défaut, navigateur externe',
      },
      homepage: {
        label: 'Page d’accueil',
        keywords: 'accueil, page de démarrage, page de nouvel onglet',
      },
      profiles: {
        label: 'Profils',
        keywords: 'profils du navigateur, comptes, cookies, données de site',
      },
      'profile-network': {
        label: 'Utiliser le réseau de la machine',
        keywords: 'proxy, réseau distant, sites internes, vpn, intranet',
      },
      'profile-continuation': {
        label: 'Garder les connexions sur d’autres ordinateurs',
        keywords: 'connexion, connexions, se connecter, partager les connexions, synchroniser les connexions',
      },
      passwords: {
        label: 'Mots de passe',
        keywords: 'mots de passe enregistrés, identifiants, importer depuis chrome',
      },
      passkeys: {
        label: 'Clés d’accès',
        keywords: 'passkey, clés d’identification, webauthn, clés de sécurité',
      },
      history: {
        label: 'Historique de navigation',
        keywords: 'historique du navigateur, effacer l’historique, pages visitées',
      },
      'clear-data': {
        label: 'Toutes les données du navigateur',
        keywords:
          'effacer les données du navigateur, cache, cookies, stockage des sites, réinitialiser le navigateur',
      },
    },
    transcribe: {
      model: {
        label: 'Whisper Small multilingue',
        keywords: 'modèle de transcription, reconnaissance vocale, modèle vocal, télécharger le modèle',
      },
      language: {
        label: 'Langue principale',
        keywords: 'langue de transcription, langue de dictée, langue parlée',
      },
      vocabulary: {
        label: 'Vocabulaire personnalisé',
        keywords: 'dictionnaire, noms, termes, mots',
      },
      microphone: {
        label: 'Micro',
        keywords: 'micro, microphone, périphérique d’entrée, entrée audio',
      },
      shortcut: {
        label: 'Raccourci de saisie vocale',
        keywords: 'dictée, voix, enregistrer, raccourci de transcription',
      },
    },
    paths: {
      'file-links': {
        label: 'Liens de fichiers',
        keywords: 'ouvrir des fichiers, app par défaut, action des liens de fichiers',
      },
      'localhost-routing': {
        label: 'Router les URL localhost via le serveur distant',
        keywords: 'localhost, redirection de port, tunnel, boucle locale',
      },
    },
    alarms: {
      'task-done': {
        label: 'Tâche terminée',
        keywords: 'fin de tâche du terminal, commande terminée, alarme de tâche',
      },
      'agent-done': {
        label: 'Agent terminé',
        keywords: 'fin de l’agent, agent fini',
      },
      'agent-attention': {
        label: 'Attention requise et avertissements',
        keywords: 'saisie requise, demande d’autorisation, échec de l’agent',
      },
      'quillfen-notifications': {
        label: 'Notifications Quillfen',
        keywords: 'notifications de workflow, quilfen notify',
      },
      delivery: {
        label: 'Distribution',
        keywords: 'distribution des notifications, au premier plan, arrière-plan uniquement',
      },
      sound: {
        label: 'Son',
        keywords: 'carillon, son d’alerte, son de notification, muet, silence',
      },
      test: {
        label: 'Envoyer une alarme test',
        keywords: 'notification test, autorisation des notifications',
      },
    },
    shortcuts: {
      keybindings: {
        label: 'Raccourcis clavier',
        keywords: 'raccourcis, raccourci, touches de raccourci, combinaisons de touches',
      },
    },
    connections: {
      'device-access': {
        label: 'Accès récents des appareils',
        keywords: 'tentatives de connexion, appareils, clients connectés',
      },
      'saved-servers': {
        label: 'Serveurs enregistrés',
        keywords: 'ssh, serveurs, machines, hôtes distants',
      },
      'apple-sync': {
        label: 'Synchro du profil Apple',
        keywords: 'icloud, synchroniser les serveurs, synchronisation, cloudkit',
      },
    },
    application: {
      'usage-data': {
        label: 'Données d’usage pseudonymes',
        keywords: 'télémétrie, analyse, confidentialité, suivi',
      },
      'file-access': {
        label: 'Accès aux fichiers macOS',
        keywords: 'accès complet au disque, autorisations de fichiers, confidentialité',
      },
      'file-cache': {
        label: 'Cache des fichiers distants ouverts',
        keywords: 'vider le cache, fichiers temporaires',
      },
      updates: {
        label: 'Mises à jour de l’app',
        keywords: 'rechercher des mises à jour, mise à niveau, version',
      },
      'product-guide': {
        label: 'Guide du produit',
        keywords: 'tutoriel, visite, prise en main, aide',
      },
      'browser-guide': {
        label: 'Guide du navigateur',
        keywords: 'visite du navigateur, tutoriel du navigateur',
      },
      terminate: {
        label: 'Arrêter le backend local et quitter',
        keywords: 'quitter, arrêter le service, éteindre, fermer les sessions',
      },
    },
  },
  description: {
    connected:
      'Les préférences de l’app s’appliquent à toutes les machines. Les réglages du terminal s’appliquent au service connecté.',
    disconnected: 'Les préférences de l’app restent disponibles même lorsqu’aucune machine n’est connectée.',
  },
  units: {
    pixels: '{{value}} px',
  },
  appearance: {
    colorThemes: {
      system: 'Réglage du système',
      light: 'Clair',
      dark: 'Sombre',
    },
  },
  terminal: {
    loading: 'Chargement des réglages du terminal…',
    connectToEdit: 'Connectez une machine pour modifier les réglages du terminal.',
    defaultOption: '{{value}} (par défaut)',
    originalOption: '{{value}} (d’origine)',
    cursorStyles: {
      block: 'Pavé',
      bar: 'Barre',
      underline: 'Souligné',
    },
  },
  browser: {
    setupIntro:
      'Configurez votre navigateur en choisissant une page d’accueil et en important vos mots de passe enregistrés ci-dessous. Enregistrez ensuite pour commencer à naviguer.',
    setupIntroWithoutImport:
      'Configurez votre navigateur en choisissant une page d’accueil ci-dessous. Enregistrez ensuite pour commencer à naviguer.',
    homepagePlaceholder: 'about:blank ou https://example.com',
    homepageHint:
      'Utilisée uniquement pour un navigateur ordinaire ouvert depuis le menu +. Les Routes, les sessions de revue et les fenêtres contextuelles des sites web gardent l’adresse qu’elles ont demandée.',
    historyDescription:
      'Pages visitées dans le navigateur Quillfen par tous les profils. Les volets de navigateur ne restaurent que leur dernière adresse.',
    clearHistory: 'Effacer l’historique',
    historyList: 'Historique du navigateur',
    noHistory: 'Aucun historique de navigation.',
    clearDataDescription:
      'Efface le cache, les cookies et le stockage des sites de tous les profils sur cet ordinateur, ainsi que l’historique de navigation Quillfen.',
    clearAll: 'Tout effacer…',
    confirmClearHistory: 'Effacer l’historique de navigation ?',
    confirmClearAll:
      'Effacer toutes les données du navigateur de {{machine}} ? Tous les profils seront déconnectés des sites web sur cet ordinateur et l’historique de navigation sera effacé.',
    securityTitle: 'Sécurité par défaut',
    securityDescription:
      'Les pages distantes s’exécutent en sandbox, sans accès à l’environnement d’exécution de l’app. Les demandes d’autorisation des sites web sont refusées et les nouvelles fenêtres s’ouvrent dans des onglets du navigateur Quillfen.',
    profiles: {
      sectionLabel: 'Profils du navigateur',
      description:
        'Chaque profil garde ses propres connexions, cookies et stockage des sites. Changez le profil d’un onglet depuis l’avatar de la barre d’outils du navigateur. Les profils de {{machine}} appartiennent à cette machine et tout ordinateur qui s’y connecte les voit.',
      descriptionDisconnected:
        'Chaque profil garde ses propres connexions, cookies et stockage des sites. Changez le profil d’un onglet depuis l’avatar de la barre d’outils du navigateur. Les profils appartiennent à la machine et tout ordinateur qui s’y connecte les voit.',
      add: 'Ajouter un profil',
      connectToManage: 'Connectez une machine pour gérer ses profils de navigateur.',
      changeColor: 'Changer la couleur',
      changeColorOf: 'Changer la couleur de {{name}}',
      profileLabel: 'Profil {{name}}',
      nameOf: 'Nom de {{name}}',
      siteData_one: '{{count}} cookie · {{cache}} de cache sur cet ordinateur',
      siteData_many: '{{count}} de cookies · {{cache}} de cache sur cet ordinateur',
      siteData_other: '{{count}} cookies · {{cache}} de cache sur cet ordinateur',
      readingSiteData: 'Lecture des données de site…',
      clearData: 'Effacer les données',
      deleteProfile: 'Supprimer le profil',
      deleteNamed: 'Supprimer {{name}}',
      networkDescription:
        'Depuis d’autres ordinateurs, les pages se chargent via {{machine}}, y compris ses sites internes. Tout son réseau est accessible tant qu’un tel onglet est ouvert.',
      continuationDescription:
        'D’autres ordinateurs utilisent les connexions de {{machine}}, un ordinateur à la fois.',
      turnOnAtMachine: 'Activez cette option directement sur {{machine}}.',
      continuationNoKeychain:
        'Cette machine n’a pas de trousseau pris en charge : les connexions ne peuvent pas être gardées sur d’autres ordinateurs.',
      continuationKeychainUnavailable:
        'Le trousseau est indisponible : les connexions ne peuvent pas être gardées sur d’autres ordinateurs. ({{detail}})',
      continuationKeychainStoreFailed:
        'Le trousseau n’a pas pu stocker la clé des connexions du navigateur. ({{detail}})',
      confirmContinuationOn:
        'Garder les connexions du profil {{name}} sur d’autres ordinateurs ?\n\nUne copie chiffrée des cookies et du stockage des sites de ce profil est gardée sur {{machine}}, protégée par son trousseau. Tout ordinateur qui se connecte à {{machine}} en SSH peut alors utiliser ces connexions, un ordinateur à la fois. Activez cette option uniquement pour les machines dont vous contrôlez l’accès SSH.',
      confirmContinuationOff:
        'Ne plus garder les connexions du profil {{name}} sur d’autres ordinateurs ? La copie que {{machine}} garde pour eux sera supprimée et ils reviendront à leurs propres connexions pour ce profil.',
      confirmClearData:
        'Effacer les cookies, les données de site et le cache du profil {{name}} sur cet ordinateur ? Vous serez déconnecté des sites web dans ce profil.',
      confirmDelete:
        'Supprimer le profil {{name}} ? Ses onglets ouverts passeront au profil Par défaut. Ses connexions et données de site sur cet ordinateur seront supprimées.',
      defaultName: 'Profil {{index}}',
    },
    credentials: {
      passwordsLabel: 'Mots de passe enregistrés',
      passwordsDescription:
        'Choisissez un profil Chrome pour importer directement ses mots de passe enregistrés. Les mots de passe restent chiffrés sur ce Mac.',
      importFromChrome: 'Importer depuis Chrome…',
      pleaseWait: 'Veuillez patienter…',
      imported_one: '{{count}} identifiant importé.',
      imported_many: '{{count}} d’identifiants importés.',
      imported_other: '{{count}} identifiants importés.',
      noneInChromeProfile: 'Aucun mot de passe enregistré n’a été trouvé dans ce profil Chrome.',
      hint: 'Sous un champ de connexion, choisissez un compte enregistré. Après une connexion, Quillfen propose d’enregistrer l’identifiant ou de le mettre à jour. Les mots de passe importés ne sont pas synchronisés avec Chrome.',
      hintWithoutImport:
        'Sous un champ de connexion, choisissez un compte enregistré. Après une connexion, Quillfen propose d’enregistrer l’identifiant ou de le mettre à jour.',
      savedLogins: 'Identifiants enregistrés',
      noPasswords: 'Aucun mot de passe enregistré.',
      noUsername: 'Compte sans nom d’utilisateur',
      deleteLogin: 'Supprimer l’identifiant {{username}} pour {{origin}}',
      neverSaveSites: 'Sites qui n’enregistrent jamais les mots de passe',
      savingOff: 'L’enregistrement des mots de passe est désactivé',
      allowSaving: 'Autoriser l’enregistrement',
      passkeyImportNote: 'L’import des mots de passe Chrome ne transfère pas les clés d’accès.',
      passkeyStatus: {
        checking: 'Vérification de la prise en charge des clés d’accès du système…',
        unsupported: 'Les clés d’accès du système ne sont pas prises en charge sur cette plateforme.',
        entitlementRequired:
          'Cette version nécessite l’approbation d’Apple pour les clés d’accès dans les navigateurs et un profil de provisionnement signé.',
        permissionRequired:
          'macOS demandera d’autoriser l’accès du navigateur aux clés d’accès lors de votre première connexion avec une clé d’accès.',
        denied:
          'L’accès aux clés d’accès est refusé. Autorisez Quillfen dans Réglages macOS → Confidentialité et sécurité → Accès aux clés d’accès pour les navigateurs web.',
        ready:
          'Les clés d’accès du système sont disponibles. Votre fournisseur d’identifiants conserve les clés privées.',
        failed: 'Le composant natif des clés d’accès n’a pas pu être chargé.',
      },
    },
  },
  transcribe: {
    modelDescription: 'Reconnaissance vocale locale · q4 · environ 300 Mo',
    downloadModel: 'Télécharger le modèle',
    downloadModelLabel: 'Télécharger le modèle de transcription',
    deleteModel: 'Supprimer le modèle',
    deleteModelLabel: 'Supprimer le modèle de transcription',
    vocabularyPlaceholder: 'Quillfen, Codex, Claude Code, noms de projets, noms de personnes',
    vocabularyHint:
      'Saisissez des noms et des termes fréquents, séparés par des virgules ou des retours à la ligne. Ils sont fournis à Whisper comme vocabulaire contextuel.',
    systemDefaultMicrophone: 'Défaut du système',
    unavailableMicrophone: 'Micro sélectionné précédemment (indisponible)',
    numberedMicrophone: 'Micro {{index}}',
    allowAndRefresh: 'Autoriser et actualiser',
    microphonesAvailable_one: '{{count}} entrée micro disponible.',
    microphonesAvailable_many: '{{count}} d’entrées micro disponibles.',
    microphonesAvailable_other: '{{count}} entrées micro disponibles.',
    noMicrophone:
      'Aucun micro n’est visible actuellement. Connectez un périphérique d’entrée, puis autorisez l’accès et actualisez.',
    shortcutDescription:
      'Appuyez sur <kbd>⌘E</kbd> pour enregistrer, sur <kbd>Entrée</kbd> pour transcrire et insérer, ou sur <kbd>⌘E</kbd>/<kbd>Échap</kbd> pour annuler. Le modèle libère sa mémoire après cinq minutes d’inactivité et se recharge automatiquement au prochain enregistrement.',
    modelStatus: {
      downloading: 'Téléchargement : {{progress}} %',
      ready: 'Chargé et prêt',
      downloaded: 'Téléchargé',
      notDownloaded: 'Non téléchargé',
    },
    languages: {
      auto: 'Détection automatique',
      ko: 'Coréen',
      en: 'Anglais',
      ja: 'Japonais',
      zh: 'Chinois',
      es: 'Espagnol',
      fr: 'Français',
      de: 'Allemand',
      pt: 'Portugais',
    },
  },
  paths: {
    openInQuillfen: 'Ouvrir dans Quillfen',
    openInDefaultApp: 'Ouvrir dans l’app par défaut',
    fileLinksHint:
      'S’applique aux liens de fichiers sur ce Mac et sur les machines distantes. Les dossiers s’ouvrent dans Fichiers.',
    localhostHint:
      'Les URL localhost, ainsi que les adresses de boucle locale et d’écoute sur toutes les interfaces, passent par le serveur distant. Les autres adresses web s’ouvrent directement dans votre navigateur.',
  },
  alarms: {
    introTitle: 'Alarmes du bureau',
    introDescription:
      'Un clic sur une alarme ouvre l’espace de travail, l’onglet et le volet d’où elle provient.',
    taskDoneDescription:
      'Avertir lorsqu’une tâche du terminal se termine ou que son shell se ferme, avec la commande ou le code de sortie observé.',
    agentDoneDescription:
      'Avertir lorsqu’un agent a terminé ou s’est fermé, avec son titre dans Historique des agents s’il est disponible.',
    agentAttentionDescription:
      'Avertir lorsqu’un agent a besoin d’une réponse ou d’une autorisation, ou signale un échec.',
    quillfenNotificationsDescription:
      'Avertir lorsqu’un Workflow, un agent (quilfen_notify) ou la commande quilfen notify envoie un message. Les messages suivants de la même source dans les 30 secondes sont regroupés en une seule alerte ; les répétitions exactes sont ignorées.',
    soundDescription: 'Jouer le court carillon signature de Quillfen.',
    openSettings: 'Ouvrir les Réglages',
    sendingTest: 'Envoi de l’alarme test…',
    deliveryOptions: {
      backgroundOnly: 'Seulement si l’app n’est pas au premier plan',
      always: 'Toujours, même en utilisant l’app',
    },
    permission: {
      granted: 'Les notifications sont autorisées. Testez le son Quillfen et les réglages de distribution.',
      denied: 'Les notifications sont bloquées dans les Réglages Système de macOS.',
      default: 'L’autorisation des notifications n’a pas encore été demandée.',
      notGranted:
        'L’autorisation des notifications n’a pas été accordée. Autorisez Quillfen Terminal dans les Réglages Système de macOS.',
    },
    test: {
      title: 'Test d’alarme Quillfen',
      subtitle: 'Les alarmes du bureau fonctionnent',
      body: 'Les réglages de son et de distribution s’appliquent aux vraies alarmes des terminaux et des agents.',
    },
  },
  shortcuts: {
    instructions:
      'Cliquez sur un champ, puis tapez un raccourci. Les commandes utilisent directement les combinaisons de touches de macOS ; il n’y a pas de mode préfixe.',
  },
  connections: {
    deviceAccessDescription:
      'La dernière connexion identifiée de chaque appareil depuis le démarrage du service.',
    unknownDevice: 'Appareil inconnu',
    unknownClient: 'Client inconnu',
    unknownTime: 'Heure inconnue',
    unknownId: 'inconnu',
    connectedNow: 'Connecté actuellement',
    disconnected: 'Déconnecté',
    rejected: 'Refusé : {{reason}}',
    incompatibleClient: 'client incompatible',
    deviceId: 'ID {{id}}',
    noAttempts: 'Aucune tentative de connexion d’un appareil identifié.',
    savedServersDescription: 'Machines auxquelles cette app de bureau peut se connecter.',
    serverSettings: 'Réglages du serveur',
    noServers: 'Aucun serveur distant enregistré.',
    syncHelperMissing: 'Assistant signé non installé',
    checking: 'Vérification…',
    syncing: 'Synchronisation…',
    syncNow: 'Synchroniser maintenant',
  },
  application: {
    usageDataDescription:
      'Partage uniquement un identifiant d’installation aléatoire, la version de Quillfen, le système d’exploitation, l’architecture du processeur et l’heure de l’utilisation ou de la mise à jour avec PostHog aux États-Unis. Le contenu des terminaux, des serveurs, des fichiers et du navigateur n’est jamais collecté. Les changements prennent effet immédiatement.',
    usageDataToggle: 'Partager des données d’usage pseudonymes',
    fileAccessDescription:
      'Ajoutez Quillfen Service à l’Accès complet au disque pour que les agents IA dans Quillfen puissent explorer les fichiers de vos projets et travailler avec eux. Vous pouvez relancer la configuration guidée à tout moment.',
    setUpAccess: 'Configurer l’accès…',
    fileCacheDescription:
      'Les fichiers ouverts dans des apps locales sont réutilisés pendant 24 heures, puis supprimés la prochaine fois que l’app accède au cache.',
    clearCache: 'Vider le cache',
    fileCacheCleared: 'Cache des fichiers distants ouverts vidé',
    updatesDescription:
      'Consultez le flux de versions signé et choisissez de télécharger ou non une mise à jour disponible.',
    checking: 'Vérification…',
    checkForUpdates: 'Rechercher des mises à jour…',
    productGuideDescription:
      'Parcourez à nouveau les serveurs, les espaces de travail, les agents et les volets.',
    showGuide: 'Afficher le guide',
    browserGuideDescription: 'Découvrez ce que le navigateur Quillfen peut faire avec vos agents.',
    terminateDescription:
      'Arrête définitivement toutes les sessions de terminal locales et le service en arrière-plan, puis quitte l’app.',
    confirmTerminate:
      'Arrêter toutes les sessions de terminal locales et le service Quillfen en arrière-plan, puis quitter l’app ? Les processus en cours seront définitivement arrêtés.',
    terminating: 'Arrêt…',
    terminateAndQuit: 'Arrêter et quitter…',
  },
  server: {
    addTitle: 'Ajouter un serveur SSH',
    editTitle: 'Modifier le serveur SSH',
    discover: 'Rechercher sur le réseau local',
    discovering: 'Recherche sur le réseau local…',
    name: 'Nom',
    host: 'Hôte',
    port: 'Port',
    username: 'Nom d’utilisateur',
    identityHeading: '1. Identité du serveur',
    identityDescription: 'Vérifiez qu’il s’agit bien du serveur que vous vouliez joindre.',
    verifiedHostKey: 'Clé d’hôte vérifiée',
    scanHostKeys: 'Analyser les clés d’hôte',
    scanning: 'Analyse…',
    scanAgain: 'Analyser à nouveau',
    fingerprintHint:
      'Préférez ED25519 si cette clé est disponible. Confirmez l’empreinte sur le serveur avec <code>{{command}}</code> avant d’enregistrer.',
    loginHeading: '2. Connexion',
    loginDescription: 'Choisissez comment l’utilisateur ci-dessus s’authentifie une fois le serveur vérifié.',
    identityFile: 'Fichier d’identité (ce Mac seulement)',
    proxyJump: 'ProxyJump (ce Mac seulement)',
    credential: 'Identifiant',
    password: 'Mot de passe',
    keepSavedCredential: 'Laissez vide pour garder l’identifiant enregistré',
    showPassword: 'Afficher le mot de passe',
    hidePassword: 'Masquer le mot de passe',
    privateKey: 'Clé privée PEM',
    syncKeychain: 'Synchroniser l’identifiant avec le trousseau iCloud',
    syncKeychainUnavailable:
      'Synchroniser l’identifiant avec le trousseau iCloud (assistant signé indisponible)',
    noHostKeys: 'Aucune clé d’hôte prise en charge n’a été renvoyée.',
    rollbackFailed: '{{error}} La restauration de l’identifiant a également échoué : {{cleanupError}}',
    credentialKinds: {
      systemAgent: 'Agent SSH / config du système',
      deviceKey: 'Fichier d’identité ci-dessus',
      keychainPassword: 'Mot de passe dans le trousseau',
      keychainKey: 'Clé privée dans le trousseau',
    },
  },
  errors: {
    homepageInvalid: 'La page d’accueil du navigateur doit être une adresse web valide.',
    homepageScheme: 'La page d’accueil du navigateur doit utiliser HTTP ou HTTPS.',
    homepageTooLong: 'La page d’accueil du navigateur est trop longue.',
  },
}
