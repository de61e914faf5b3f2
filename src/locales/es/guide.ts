/*
 * Supplies the Spanish wording for two guided tours, one of the whole product and one of its
 * browser, plus the card controls and gesture names they share. It is plain data with no logic: a
 * caller looks up a string by its key path, fills the double-brace placeholders and resolves the
 * $t(...) references in i18next style. Those references reach into the settings catalog, so menu
 * paths quoted in a tour reuse the labels defined there. The import is type-only and leaves
 * nothing at run time.
 */
import type { Catalog } from '../catalog'

/**
 * Dotted $t keys start at the catalog root, so settings must be registered under that name. For
 * example, sessions.stopEverything.detail becomes "Ajustes > Aplicación > Finalizar el backend
 * local y salir". Relabelling that row updates the tour, but renaming its key breaks the
 * reference. Names typed as plain words, such as "Añadir servidor" or "Gestión de agentes", have
 * no such link and must be kept in step by hand. Keys like click, hover and turnOn hold only the
 * explanation, since the matching names sit in terms; other entries carry their own term and
 * detail. With current 2 and total 9, progress reads "Paso 2 de 9".
 */
export const guide: Catalog<'es'>['guide'] = {
  card: {
    progress: 'Paso {{current}} de {{total}}',
    skip: 'Omitir',
    startTour: 'Iniciar recorrido',
    getStarted: 'Empezar',
  },
  terms: {
    click: 'Clic',
    doubleClick: 'Doble clic',
    rightClick: 'Clic derecho',
    hover: 'Pasar el puntero',
    turnOn: 'Activar',
  },
  product: {
    welcome: {
      title: 'Te damos la bienvenida a Quillfen',
      body: 'Ejecuta terminales y agentes de programación en este Mac o en tus propios servidores. Este breve recorrido te muestra dónde está todo.',
    },
    server: {
      title: 'Añade un servidor remoto',
      body: 'Quillfen empieza en Este Mac. Este menú cambia de máquina, y Añadir servidor conecta una por SSH.',
    },
    workspace: {
      title: 'Crea un espacio de trabajo',
      body: 'Un espacio de trabajo es una carpeta en la que trabajas. Mantiene juntos los terminales y los agentes de ese proyecto. Añade uno aquí o pulsa {{shortcut}}.',
    },
    agents: {
      title: 'Sigue a tus agentes',
      body: 'Los agentes que inicias aparecen debajo de su espacio de trabajo con su estado en directo. Pasa el puntero por un espacio de trabajo o un agente para ver su rama, el último Prompt y la última respuesta.',
      working: {
        term: 'Trabajando',
        detail: 'El agente está en ejecución',
      },
      completed: {
        term: 'Completado',
        detail: 'Ha terminado y aún no lo has leído',
      },
      needsAttention: {
        term: 'Necesita atención',
        detail: 'Espera tu respuesta',
      },
      idle: {
        term: 'Inactivo',
        detail: 'Listo para la siguiente tarea',
      },
    },
    keyboard: {
      title: 'Muévete con el teclado',
      body: 'Salta entre agentes, paneles, pestañas y servidores sin usar el ratón.',
      showNumbers: 'Mantén pulsado para ver los números de los agentes',
      goToAgent: 'Ir a un agente',
      movePanes: 'Moverse entre paneles',
      goToTab: 'Ir a una pestaña',
      switchTab: 'Pestaña anterior o siguiente',
      switchServer: 'Servidor anterior o siguiente',
    },
    search: {
      title: 'Busca en todo',
      body: 'Pulsa dos veces {{chord}} o pulsa {{shortcut}} para encontrar sesiones abiertas, historial de agentes, archivos, comandos y ajustes. Empieza con un símbolo para buscar un solo tipo.',
      prefixes: {
        command: 'Comandos y ajustes',
        session: 'Sesiones abiertas',
        history: 'Historial de agentes',
        file: 'Archivos',
      },
    },
    newTab: {
      title: 'Abre pestañas con +',
      body: 'El + del final de la barra de pestañas aparece cuando hay un espacio de trabajo abierto.',
      click: 'Abre un terminal al instante',
      rightClick: 'Elige Terminal, Codex, Claude Code o Navegador',
    },
    files: {
      title: 'Archivos',
      body: 'La barra lateral derecha sigue a tu espacio de trabajo. Archivos explora su carpeta sin que salgas de tus terminales.',
      click: 'Previsualiza un archivo en una pestaña',
      doubleClick: 'Mantiene abierto el archivo',
      rightClick: 'Crea, renombra, copia o elimina',
    },
    changes: {
      title: 'Cambios',
      body: 'Mira, archivo por archivo, tus cambios y los de tus agentes en el repositorio de Git del espacio de trabajo.',
      clickFile: {
        term: 'Clic en un archivo',
        detail: 'Abre su Diff',
      },
      gitGraph: {
        term: 'Git Graph',
        detail: 'Historial de commits, en la barra de herramientas superior',
      },
    },
    history: {
      title: 'Historial',
      body: 'Las conversaciones de los agentes permanecen aquí después de cerrar su pestaña, para que puedas continuarlas más adelante.',
      click: 'Reanuda la conversación',
      hover: 'Muestra el último Prompt y la respuesta',
      scope: {
        term: 'Ámbito',
        detail: 'Espacio de trabajo, repositorio o Worktree',
      },
    },
    split: {
      title: 'Divide en paneles',
      body: 'Muestra varios terminales en paralelo en una pestaña. Estos botones se activan cuando hay un terminal abierto.',
      right: 'Dividir a la derecha',
      down: 'Dividir hacia abajo',
    },
    quillfenMcp: {
      title: 'Deja que los agentes manejen Quillfen',
      body: 'Con la Skill de Quillfen, un agente puede controlar el navegador, abrir pestañas y paneles, enviar notificaciones y ejecutar Workflows. Instálala aquí, en Skill de Quillfen, y después abre un agente y pruébala.',
      example: 'Abre https://example.com en Quillfen',
    },
    sessions: {
      title: 'Las sesiones siguen en ejecución',
      body: 'Al salir de la app, tus terminales y agentes siguen en ejecución en segundo plano. Si reinicias el Mac, se cierran.',
      note: 'Puedes repetir esta guía desde $t(settings.title) > $t(settings.tabs.application).',
      stopEverything: {
        term: 'Detener todo',
        detail:
          '$t(settings.title) > $t(settings.tabs.application) > $t(settings.rows.application.terminate.label)',
      },
    },
  },
  browser: {
    intro: {
      title: 'Navegador de Quillfen',
      body: 'Un navegador de verdad junto a tus terminales. Ves la misma pestaña que tu agente, con los mismos inicios de sesión.',
      serverPages: {
        term: 'Páginas del servidor',
        detail: 'Abre aquí un localhost remoto mediante Routes',
      },
    },
    agent: {
      title: 'Deja que un agente maneje el navegador',
      body: 'Con el MCP de Quillfen, agentes como Claude Code y Codex pueden controlar esta pestaña. Navegan, hacen clic, escriben, rellenan formularios y suben archivos en la página que estás viendo.',
      note: 'El control del navegador mejora continuamente, así que tus agentes podrán hacer más con cada actualización.',
      setUp: {
        term: 'Configurar',
        detail: 'Instala la Skill de Quillfen en Gestión de agentes y después conecta un agente aquí',
      },
      stepIn: {
        term: 'Intervenir',
        detail: 'Si usas tú la página, el agente se pausa',
      },
      handBack: {
        term: 'Devolver',
        detail: 'Devuelve el control con este mismo botón',
      },
    },
    comment: {
      title: 'Comenta en la página',
      body: 'Cuando hay un agente conectado, aquí aparece un botón con un lápiz. Marca lo que debería cambiar y envíaselo directamente al agente.',
      components: {
        term: 'Componentes',
        detail: 'Haz clic o arrastra para seleccionarlos',
      },
      area: {
        term: 'Área',
        detail: 'Arrastra para capturar parte de la página',
      },
    },
    profile: {
      title: 'Los perfiles separan los inicios de sesión',
      body: 'Cada perfil tiene sus propios inicios de sesión y datos de sitios, así que tus cuentas permanecen separadas. Cambia el perfil de una pestaña desde este avatar.',
      note: 'Añade perfiles e importa contraseñas guardadas en $t(settings.title) > $t(settings.tabs.browser).',
    },
    network: {
      title: 'Navega a través de la red de un servidor',
      body: '¿Conectado a un servidor? Un perfil puede cargar sus páginas a través de esa máquina por SSH, como si navegaras desde allí. Los sitios internos y las páginas limitadas a esa red se abren aquí mismo.',
      turnOn:
        '$t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-network.label)',
      note: 'Toda la red de esa máquina es accesible mientras haya abierta una pestaña así.',
      whenActive: {
        term: 'Cuando está activo',
        detail: 'Aquí aparece una etiqueta “vía” con el nombre de la máquina',
      },
      ifItDrops: {
        term: 'Si se corta',
        detail: 'Las páginas fallan en lugar de usar tu propia conexión',
      },
    },
    continuation: {
      title: 'Conserva tus inicios de sesión en otros equipos',
      body: 'Inicia sesión una vez en un Mac y sigue usando esos inicios de sesión desde otro equipo conectado a él, sin volver a iniciar sesión.',
      turnOn:
        'En ese Mac: $t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-continuation.label)',
      note: 'El Mac conserva una copia cifrada protegida por su Llavero, y cualquier equipo que se conecte a él por SSH puede usarla. Las máquinas sin Llavero, como los servidores Linux, no pueden ofrecerlo.',
      switching: {
        term: 'Cambio de equipo',
        detail: 'Un equipo a la vez. Haz clic para traer aquí los inicios de sesión',
      },
      turnOff: {
        term: 'Desactivar',
        detail: 'Elimina la copia que conserva el Mac',
      },
    },
  },
}
