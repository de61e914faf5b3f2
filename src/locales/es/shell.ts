/*
 * Supplies the Spanish wording for the application shell as one plain object, grouped by the place
 * where the text appears: connection problems, terminal panes, launch, dictation, search, service
 * installation and updates, notifications, workspace folders and the disk permission guide.
 * Nothing is computed here, so a consumer picks an entry by its key path and fills in the
 * double-brace placeholders itself. Most problem states pair a short title with a detail sentence
 * that tells the user what happened or what to do next. The type-only import checks the object's
 * shape during compilation and leaves no runtime dependency on the catalog module.
 */
import type { Catalog } from '../catalog'

/**
 * Key names and placeholder names are the contract with the caller, so translate only the values:
 * a renamed {{machine}} would no longer receive its value. Suffixes _one, _many and _other follow
 * the Spanish plural categories: 1 selects "1 archivo", 3 selects "3 archivos", and 1000000
 * selects the _many form, which needs "de", as in "1000000 de archivos". Abbreviated units such as
 * "min" and "h" repeat the same text in all three forms because they don't inflect. Keep strong
 * and code tags balanced. Durations such as 10 minutes, 24 hours and 14 days are literal text and
 * won't follow a changed limit.
 */
export const shell: Catalog<'es'>['shell'] = {
  connection: {
    connecting: 'Conectando con {{machine}}…',
    reconnecting: 'Volviendo a conectar con {{machine}}…',
    detachedSessions:
      'Los terminales y los agentes siguen en ejecución en la máquina y se vuelven a conectar cuando se recupera la conexión.',
    retryingAutomatically: 'Reintentando automáticamente en segundo plano.',
    notConnected: {
      title: 'No conectado a {{machine}}',
      detail:
        'Vuelve a conectarte para continuar. Los terminales y los agentes siguen en ejecución en la máquina y se vuelven a conectar cuando se recupera la conexión.',
    },
    lockedKey: {
      title: 'La clave SSH está bloqueada',
      detail:
        'La clave SSH está protegida con una frase de contraseña y ningún agente SSH la tiene cargada. Desbloquéala con ssh-add en un terminal de este equipo y vuelve a intentarlo.',
    },
    authentication: {
      title: 'Error de autenticación SSH',
      detail:
        'Se ha llegado al destino guardado, pero se ha rechazado su credencial SSH. Elige o sincroniza otra credencial.',
    },
    hostKey: {
      title: 'La identidad del host SSH ha cambiado',
      detail:
        'Se ha bloqueado la conexión. Verifica las huellas anterior y nueva por un canal de confianza antes de actualizar este perfil.',
    },
    otherService: {
      title: '{{machine}} responde con otro servicio',
      detail:
        'Probablemente el servidor se ha instalado de nuevo, o ahora otra máquina tiene su dirección. Si lo esperabas, olvida el servidor y vuelve a añadirlo.',
    },
    install: {
      title: 'Hay que instalar el servicio remoto',
      detail:
        'El artefacto firmado del servicio falta, no es compatible o no se ha podido instalar en este host.',
    },
    appUpdate: {
      title: 'Hay que actualizar Quillfen Terminal',
      detail:
        'Esta máquina ejecuta un servicio más reciente. Actualiza la app y vuelve a conectarte; el servicio nunca se pasa a una versión anterior.',
    },
    notInstalled: {
      title: '{{machine}} no tiene el servicio de Quillfen',
      detail:
        'En este programa se ejecutan allí tus terminales y agentes. Vuelve a conectarte para instalarlo.',
    },
    serviceUpdate: {
      title: 'Hay que actualizar el servicio',
      detail:
        'Las versiones de la app y del servicio no coinciden. Vuelve a conectarte para revisar la actualización.',
    },
    credential: {
      title: 'Credencial no disponible',
      detail: 'El perfil está disponible, pero su credencial del Llavero aún no ha llegado a este Mac.',
    },
    offline: {
      title: '{{machine}} no tiene conexión',
      detail:
        'El puente SSH o el puente del servicio no está disponible. Los terminales y los agentes siguen en ejecución en la máquina y se vuelven a conectar cuando se recupera la conexión.',
    },
  },
  windowFailure: {
    title: 'No se puede mostrar {{machine}}',
    detail:
      'La ventana ha encontrado algo que no puede dibujar. Los terminales y los agentes siguen en ejecución en la máquina. Vuelve a intentarlo o elige otra máquina.',
  },
  terminal: {
    missingPath: 'No hay ningún archivo en esta ruta',
    openLinkFailed: 'No se ha podido abrir el enlace',
    awaitingFolder: 'Esperando a que responda la carpeta de este terminal…',
    fitFailed: 'No se ha podido ajustar el terminal',
    dragToMove: 'Arrastra para mover {{name}}',
    maximize: 'Maximizar panel del terminal',
    maximizeWithShortcut: 'Maximizar panel del terminal ({{shortcut}})',
    closePane: 'Cerrar panel del terminal',
    inputLabel: 'Entrada del terminal de {{name}}',
    scrollToLatest: 'Ir a la última salida',
    scrollToLatestLabel: 'Desplazarse a la última salida del terminal',
    untitledTab: 'Pestaña',
    dropUpload: {
      titleOne: '¿Subir “{{name}}” a este servidor?',
      titleMany_one: '¿Subir {{count}} archivo a este servidor?',
      titleMany_many: '¿Subir {{count}} de archivos a este servidor?',
      titleMany_other: '¿Subir {{count}} archivos a este servidor?',
      detail:
        'Este terminal se ejecuta en el servidor y no puede abrir archivos de este equipo. Quillfen sube primero lo que has soltado y después escribe las rutas del servidor.',
      temporary: 'Carpeta temporal',
      temporaryDetail: 'Una carpeta privada en el servidor. Sus archivos se eliminan pasadas 24 horas.',
      pane: 'Carpeta del panel',
      paneDetail:
        'La carpeta en la que se abrió este panel. Un archivo con el mismo nombre no se reemplaza; en ese caso, la subida se detiene.',
      paneUnavailable: 'Se desconoce la carpeta de este panel.',
      uploadToPane: 'Subir a la carpeta del panel',
      uploadToTemporary: 'Subir a la carpeta temporal',
      failed: 'No se han podido subir los archivos soltados',
      foldersSkipped_one: 'No se subió {{count}} carpeta',
      foldersSkipped_many: 'No se subieron {{count}} de carpetas',
      foldersSkipped_other: 'No se subieron {{count}} carpetas',
      foldersSkippedDetail:
        'Solo se pueden subir archivos. Suelta los archivos que contiene la carpeta en lugar de la carpeta entera.',
    },
    search: {
      label: 'Buscar en la salida del terminal',
      placeholder: 'Buscar',
      previous: 'Coincidencia anterior',
      next: 'Coincidencia siguiente',
      close: 'Cerrar búsqueda',
    },
    review: {
      show_one: 'Mostrar {{count}} superficie de revisión conectada',
      show_many: 'Mostrar {{count}} de superficies de revisión conectadas',
      show_other: 'Mostrar {{count}} superficies de revisión conectadas',
      underReview: 'En revisión',
      open: '{{detail}} · Abierta',
      closed: '{{detail}} · Cerrada',
      disconnect: 'Desconectar revisión',
      disconnectNamed: 'Desconectar {{name}}',
      disconnected: 'Este terminal está desconectado de su agente de revisión.',
    },
  },
  launch: {
    starting: 'Quillfen Terminal se está iniciando',
    taglineFirst: 'Tu trabajo, tus agentes y tus terminales.',
    taglineSecond: 'Todo en un solo lugar.',
    preparing: 'Preparando tu espacio de trabajo',
  },
  transcription: {
    reminder: 'La grabación está limitada a 10 minutos.',
    endingSoon: 'La grabación terminará automáticamente en 1 minuto.',
    limitReached: 'Se ha alcanzado el límite de 10 minutos. Transcribiendo la grabación…',
    failed: 'Error en la transcripción.',
    unloaded: 'Se ha descargado de memoria el modelo de transcripción.',
    downloadFailed: 'Error al descargar el modelo.',
    downloadFirst: 'Descarga primero Whisper Small en Ajustes › Dictado.',
    loadingModel: 'Cargando el modelo de voz…',
    preparingMicrophone: 'Preparando el micrófono…',
    transcribing: 'Transcribiendo…',
    microphoneBlocked:
      'El acceso al micrófono está bloqueado en los ajustes de Privacidad y seguridad de macOS.',
    noMicrophone:
      'No se ha encontrado ningún micrófono. Conecta uno o elige otra entrada en Ajustes › Dictado.',
    allowMicrophone:
      'El acceso al micrófono está bloqueado. Permite Quillfen Terminal en los ajustes de Privacidad y seguridad de macOS.',
    microphoneFailed: 'No se ha podido acceder al micrófono.',
    tooShort: 'La grabación es demasiado corta.',
    noSpeech: 'No se ha detectado voz.',
    inputLevel: 'Nivel de entrada del micrófono',
    insert: 'Insertar',
    transcribeAndInsert: 'Transcribir e insertar',
    cancel: 'Cancelar transcripción',
  },
  search: {
    placeholder: 'Buscar sesiones, historial, archivos y ajustes',
    searchingFiles: 'Buscando archivos…',
    topHit: 'Mejor resultado',
    noMatches: 'No hay coincidencias',
    nothingOpen: 'No hay sesiones abiertas ni conversaciones recientes',
    notConnected: 'Conecta una máquina para buscar sesiones y archivos',
    untitledConversation: 'Conversación sin título',
    terminalSubtitle: 'Terminal · {{workspace}}',
    agentTab: 'Agentes › {{tab}}',
    serverConnected: 'Conectado · {{detail}}',
    ask: {
      subtitle: 'Preguntar a {{agent}} · nueva sesión en {{workspace}}',
      notInstalled:
        'No hay ningún agente instalado en esta máquina · Configúralo en Gestión de agentes › Agentes y reanudación',
      notEnabled:
        'No hay ningún agente activado para Quick Ask · Actívalo en Gestión de agentes › Agentes y reanudación',
      checking: 'Comprobando los agentes instalados…',
      agent: 'Agente',
    },
    groups: {
      session: 'Sesiones',
      server: 'Servidores',
      history: 'Historial de agentes',
      file: 'Archivos',
      command: 'Comandos y ajustes',
      web: 'Web y preguntas',
    },
    hints: {
      resume: 'Reanudar',
      run: 'Ejecutar',
      goTo: 'Ir a',
      search: 'Buscar',
      ask: 'Preguntar',
      connect: 'Conectar',
    },
    footer: {
      open: '↵ Abrir',
      nextGroup: '⇥ Siguiente grupo',
      prefixes: {
        command: 'comandos',
        session: 'sesiones',
        history: 'historial',
        file: 'archivos',
      },
    },
  },
  toast: {
    stack: 'Mensajes del sistema',
    showItems_one: 'Mostrar {{count}} elemento',
    showItems_many: 'Mostrar {{count}} de elementos',
    showItems_other: 'Mostrar {{count}} elementos',
    dismiss: 'Cerrar mensaje',
  },
  serviceUpdate: {
    install: {
      eyebrow: 'Servicio de Quillfen',
      title: 'Instalar el servicio de Quillfen',
      introduction:
        '{{machine}} todavía no tiene el servicio de Quillfen. En este programa se ejecutan allí tus terminales y agentes.',
      consequence: 'Se instala en tu carpeta de inicio, solo para tu cuenta.',
      confirm: 'Instalar servicio',
      progressTitle: 'Instalando el servicio de Quillfen',
      progressDetail:
        'Instalando el servicio en {{machine}} y conectando. Con una conexión lenta tarda unos minutos.',
    },
    migration: {
      title: 'Hay que cambiar el almacenamiento de las sesiones de terminal',
      introduction:
        'Lo sentimos. Las versiones anteriores de Quillfen guardaban los archivos de conexión de los terminales en el almacenamiento temporal de macOS, donde el sistema puede eliminarlos mientras una sesión sigue en ejecución.',
      consequence:
        'Al actualizar {{machine}}, todas las conexiones de sesión que se conservan se trasladan al almacenamiento protegido de la aplicación Quillfen antes de volver a conectar. Los terminales y agentes existentes siguen activos. Las sesiones cuyos archivos temporales ya se han eliminado no se pueden recuperar.',
      confirm: 'Actualizar y trasladar sesiones',
    },
    normal: {
      title: 'Actualizar el servicio de Quillfen',
      introduction:
        '{{machine}} necesita una actualización del servicio de Quillfen para que esta app pueda conectarse.',
      consequence:
        'Los terminales y agentes en ejecución seguirán activos mientras el servicio se vuelve a conectar.',
      confirm: 'Actualizar servicio',
    },
  },
  notifications: {
    update: {
      title: 'Hay una nueva versión',
      body: 'Quillfen {{version}} está lista para instalarse.',
      source: 'Actualización de Quillfen',
      install: 'Actualizar',
      skip: 'Omitir esta versión',
    },
    loadFailed: 'No se han podido cargar las notificaciones. Vuelve a intentarlo.',
    markFailed: 'No se han podido cargar las notificaciones o marcarlas como leídas. Vuelve a intentarlo.',
    view: 'Ver notificaciones',
    dismiss: 'Cerrar notificación',
    paneClosed: 'Panel cerrado',
    merged_one: '{{label}} · +{{count}} más',
    merged_many: '{{label}} · +{{count}} más',
    merged_other: '{{label}} · +{{count}} más',
    today: 'Hoy',
    yesterday: 'Ayer',
    closedPane: {
      title: 'Este panel ya no está abierto',
      detail: 'El panel al que enlaza esta notificación se ha cerrado.',
    },
    source: {
      workflow: 'Workflow · {{name}}',
      agent: 'Agente',
    },
    actions: {
      openPane: 'Abrir panel',
      openRun: 'Abrir ejecución',
      openSettings: 'Abrir ajustes',
      addNoDaemon: 'Añadir --no-daemon',
    },
    missed: {
      title_one: '{{count}} notificación de Quillfen',
      title_many: '{{count}} de notificaciones de Quillfen',
      title_other: '{{count}} notificaciones de Quillfen',
      subtitle: 'Notificaciones sin leer',
      body: 'Tienes notificaciones perdidas. Abre las notificaciones para revisarlas.',
    },
    time: {
      justNow: 'ahora',
      minutes_one: '{{count}} min',
      minutes_many: '{{count}} min',
      minutes_other: '{{count}} min',
      hours_one: '{{count}} h',
      hours_many: '{{count}} h',
      hours_other: '{{count}} h',
    },
    history: {
      title: 'Notificaciones',
      subtitle: '{{machine}} · últimos 14 días',
      close: 'Cerrar notificaciones',
      empty: 'No hay notificaciones',
      emptyDetail:
        'Aquí aparecen los mensajes de los Workflows, de los agentes y de <code>quilfen notify</code> de los últimos 14 días.',
    },
  },
  workspaceFolder: {
    chooseOn: 'Elegir espacio de trabajo en {{machine}}',
    changeOn: 'Cambiar carpeta del espacio de trabajo en {{machine}}',
    changeFor: 'Cambiar la carpeta de {{name}}',
    newWorkspace: 'Nuevo espacio de trabajo',
    nameFirst: 'Pon nombre al espacio de trabajo antes de elegir su directorio principal.',
    browsingOn: 'Explorando directorios en <strong>{{machine}}</strong>',
    close: 'Cerrar selector de directorios',
    nameLabel: 'Nombre del espacio de trabajo',
    namePlaceholder: 'p. ej., rediseño de la API',
    chooseDirectory: 'Elegir directorio principal',
    mainDirectory: 'Directorio principal',
    noDirectory: 'Elige un directorio',
    creating: 'Creando…',
    useFolder: 'Usar esta carpeta',
    create: 'Crear espacio de trabajo',
    recovery: {
      title: 'No se ha encontrado la carpeta del espacio de trabajo',
      detail:
        'La carpeta de <strong>{{name}}</strong> ya no está disponible. Elige una carpeta nueva para continuar o quita este espacio de trabajo.',
      delete: 'Eliminar espacio de trabajo',
      choose: 'Elegir carpeta nueva',
    },
  },
  permissionGuide: {
    windowTitle: 'Permisos de Quillfen',
    title: 'Añade Quillfen Service',
    permission: 'Acceso total al disco',
    dragInstruction: 'Arrastra la tarjeta de abajo a la lista de apps de Ajustes, a la derecha.',
    dragHint: 'Arrastrar y soltar',
    dropHere: 'Aquí',
    toggleInstruction: 'Cuando esté en la lista, activa su interruptor.',
    reopenSettings: 'Volver a abrir Ajustes',
    done: 'Configuración terminada',
  },
}
