/*
 * Holds the French text of a guided tour as static data, with one group of steps introducing the
 * product and another introducing the built-in browser. Both sit beside shared wording for the
 * step card and for gesture names such as click and hover. A step has a title and usually a body,
 * then optional hints, notes or term and detail pairs that explain a state or control. Text
 * reaches the screen only after a consumer looks up a key and resolves the placeholders and nested
 * references inside the string.
 */
import type { Catalog } from '../catalog'

/**
 * Two kinds of markup must survive translation. Double braces take caller values, so current 2 and
 * total 5 turn card.progress into "Étape 2 sur 5". A $t(...) reference, in i18next nesting syntax,
 * inserts another catalog entry, so the guide quotes the settings labels as they currently read;
 * renaming or moving a referenced settings key means updating these paths too, and
 * stopEverything.detail consists entirely of such references. Hint keys such as click, rightClick,
 * hover and turnOn reuse the names under terms, while hints needing their own heading carry a term
 * and detail pair. Typographic apostrophes keep French elisions from ending the single-quoted
 * strings.
 */
export const guide: Catalog<'fr'>['guide'] = {
  card: {
    progress: 'Étape {{current}} sur {{total}}',
    skip: 'Passer',
    startTour: 'Commencer la visite',
    getStarted: 'Commencer',
  },
  terms: {
    click: 'Clic',
    doubleClick: 'Double-clic',
    rightClick: 'Clic droit',
    hover: 'Survol',
    turnOn: 'Activer',
  },
  product: {
    welcome: {
      title: 'Bienvenue dans Quillfen',
      body: 'Exécutez des terminaux et des agents de code sur ce Mac ou sur vos propres serveurs. Cette courte visite vous montre où se trouve chaque chose.',
    },
    server: {
      title: 'Ajouter un serveur distant',
      body: 'Quillfen démarre sur Ce Mac. Ce menu permet de changer de machine. Pour en connecter une en SSH, choisissez Ajouter un serveur.',
    },
    workspace: {
      title: 'Créer un espace de travail',
      body: 'Un espace de travail est un dossier dans lequel vous travaillez. Il réunit les terminaux et les agents d’un même projet. Ajoutez-en un ici ou appuyez sur {{shortcut}}.',
    },
    agents: {
      title: 'Suivez vos agents',
      body: 'Les agents que vous lancez apparaissent sous leur espace de travail avec un état en direct. Survolez un espace de travail ou un agent pour voir sa branche, son dernier Prompt et sa dernière réponse.',
      working: {
        term: 'En cours',
        detail: 'L’agent est en cours d’exécution',
      },
      completed: {
        term: 'Terminé',
        detail: 'Terminé, pas encore lu',
      },
      needsAttention: {
        term: 'Attention requise',
        detail: 'Attend votre réponse',
      },
      idle: {
        term: 'Inactif',
        detail: 'Prêt pour la prochaine tâche',
      },
    },
    keyboard: {
      title: 'Déplacez-vous au clavier',
      body: 'Passez d’un agent, d’un volet, d’un onglet ou d’un serveur à l’autre sans la souris.',
      showNumbers: 'Maintenir pour afficher les numéros des agents',
      goToAgent: 'Aller à un agent',
      movePanes: 'Passer d’un volet à l’autre',
      goToTab: 'Aller à un onglet',
      switchTab: 'Onglet précédent ou suivant',
      switchServer: 'Serveur précédent ou suivant',
    },
    search: {
      title: 'Tout rechercher',
      body: 'Appuyez deux fois sur {{chord}}, ou une fois sur {{shortcut}}, pour trouver les sessions ouvertes, l’historique des agents, les fichiers, les commandes et les réglages. Commencez par un symbole pour ne rechercher qu’un seul type.',
      prefixes: {
        command: 'Commandes et réglages',
        session: 'Sessions ouvertes',
        history: 'Historique des agents',
        file: 'Fichiers',
      },
    },
    newTab: {
      title: 'Ouvrir des onglets avec +',
      body: 'Le + à la fin de la barre d’onglets apparaît dès qu’un espace de travail est ouvert.',
      click: 'Ouvre un terminal immédiatement',
      rightClick: 'Choisir Terminal, Codex, Claude Code ou Navigateur',
    },
    files: {
      title: 'Fichiers',
      body: 'La barre latérale droite suit votre espace de travail. Fichiers vous permet de parcourir son dossier sans quitter vos terminaux.',
      click: 'Aperçu d’un fichier dans un onglet',
      doubleClick: 'Garder le fichier ouvert',
      rightClick: 'Créer, renommer, copier ou supprimer',
    },
    changes: {
      title: 'Modifications',
      body: 'Voyez ce que vous et vos agents avez modifié dans le dépôt Git de l’espace de travail, fichier par fichier.',
      clickFile: {
        term: 'Clic sur un fichier',
        detail: 'Ouvre son Diff',
      },
      gitGraph: {
        term: 'Git Graph',
        detail: 'Historique des Commits, dans la barre d’outils du haut',
      },
    },
    history: {
      title: 'Historique',
      body: 'Les conversations des agents restent ici après la fermeture de leur onglet, pour que vous puissiez les continuer plus tard.',
      click: 'Reprendre la conversation',
      hover: 'Voir le dernier Prompt et la réponse',
      scope: {
        term: 'Portée',
        detail: 'Espace de travail, Dépôt ou Worktree',
      },
    },
    split: {
      title: 'Diviser en volets',
      body: 'Affichez plusieurs terminaux côte à côte dans un même onglet. Ces boutons s’activent lorsqu’un terminal est ouvert.',
      right: 'Diviser à droite',
      down: 'Diviser en bas',
    },
    quillfenMcp: {
      title: 'Laissez les agents piloter Quillfen',
      body: 'Avec le Skill Quillfen, un agent peut contrôler le navigateur, ouvrir des onglets et des volets, envoyer des notifications et exécuter des Workflows. Installez-le ici sous Skill Quillfen, puis ouvrez un agent et essayez.',
      example: 'Ouvre https://example.com dans Quillfen',
    },
    sessions: {
      title: 'Les sessions continuent',
      body: 'Lorsque vous quittez l’app, vos terminaux et vos agents continuent en arrière-plan. Redémarrer votre Mac les arrête quand même.',
      note: 'Vous pouvez revoir ce guide depuis $t(settings.title) > $t(settings.tabs.application).',
      stopEverything: {
        term: 'Tout arrêter',
        detail:
          '$t(settings.title) > $t(settings.tabs.application) > $t(settings.rows.application.terminate.label)',
      },
    },
  },
  browser: {
    intro: {
      title: 'Navigateur Quillfen',
      body: 'Un vrai navigateur à côté de vos terminaux. Vous et votre agent voyez le même onglet avec les mêmes connexions.',
      serverPages: {
        term: 'Pages du serveur',
        detail: 'Ouvrez ici un localhost distant via les Routes',
      },
    },
    agent: {
      title: 'Laissez un agent piloter le navigateur',
      body: 'Grâce au MCP Quillfen, des agents comme Claude Code et Codex peuvent contrôler cet onglet. Ils naviguent, cliquent, saisissent du texte, remplissent des formulaires et envoient des fichiers sur la page que vous regardez.',
      note: 'Le contrôle du navigateur s’améliore sans cesse : vos agents pourront en faire plus à chaque mise à jour.',
      setUp: {
        term: 'Configurer',
        detail: 'Installez le Skill Quillfen dans Gestion des agents, puis connectez un agent ici',
      },
      stepIn: {
        term: 'Intervenir',
        detail: 'Utilisez la page vous-même et l’agent se met en pause',
      },
      handBack: {
        term: 'Rendre la main',
        detail: 'Rendez le contrôle avec ce même bouton',
      },
    },
    comment: {
      title: 'Commenter la page',
      body: 'Dès qu’un agent est connecté, un bouton en forme de stylo apparaît ici. Marquez ce qui doit changer et envoyez-le directement à l’agent.',
      components: {
        term: 'Composants',
        detail: 'Cliquez ou faites glisser pour les sélectionner',
      },
      area: {
        term: 'Zone',
        detail: 'Faites glisser pour capturer une partie de la page',
      },
    },
    profile: {
      title: 'Des connexions séparées par profil',
      body: 'Chaque profil a ses propres connexions et données de site, et vos comptes restent ainsi séparés. Changez le profil d’un onglet depuis cet avatar.',
      note: 'Ajoutez des profils et importez vos mots de passe enregistrés dans $t(settings.title) > $t(settings.tabs.browser).',
    },
    network: {
      title: 'Naviguer via le réseau d’un serveur',
      body: 'Connecté à un serveur ? Un profil peut charger ses pages via cette machine en SSH, comme si vous naviguiez depuis celle-ci. Les sites internes et les pages réservées à ce réseau s’ouvrent directement ici.',
      turnOn:
        '$t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-network.label)',
      note: 'Tout le réseau de cette machine est accessible tant qu’un tel onglet est ouvert.',
      whenActive: {
        term: 'Si actif',
        detail: 'Une étiquette « via » avec le nom de la machine apparaît ici',
      },
      ifItDrops: {
        term: 'En cas de coupure',
        detail: 'Les pages échouent au lieu d’utiliser votre propre connexion',
      },
    },
    continuation: {
      title: 'Gardez vos connexions sur d’autres ordinateurs',
      body: 'Connectez-vous une fois sur un Mac, puis continuez à utiliser ces connexions depuis un autre ordinateur relié à ce Mac, sans vous connecter à nouveau.',
      turnOn:
        'Sur le Mac concerné : $t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-continuation.label)',
      note: 'Le Mac garde une copie chiffrée protégée par son trousseau, et tout ordinateur qui s’y connecte en SSH peut l’utiliser. Les machines sans trousseau, comme les serveurs Linux, ne peuvent pas offrir cette possibilité.',
      switching: {
        term: 'Changement',
        detail: 'Un ordinateur à la fois. Cliquez pour reprendre les connexions',
      },
      turnOff: {
        term: 'Désactiver',
        detail: 'Supprime la copie que le Mac garde',
      },
    },
  },
}
