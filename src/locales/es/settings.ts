/*
 * Supplies Spanish text for the settings screen, the SSH server form and their errors. The tabs
 * and rows blocks are keyed by the same ten section ids, and rows gives a setting its label and a
 * comma-separated list of alternative words. Longer hints, statuses and confirmations sit in
 * sibling blocks, so one setting can be spread over two places: the homepage label is under
 * rows.browser, its hint under browser. Other catalogs quote title, tabs and some row labels
 * through $t, which makes those key paths a shared interface. Plural forms, placeholders and
 * inline tags are left for the translation layer to resolve.
 */
import type { Catalog } from '../catalog'

/**
 * Keep key names and plural suffixes fixed. Spanish uses _one for 1, _many for exact millions and
 * _other for the rest, including 0: count 1 gives "1 cookie", 5 gives "5 cookies", and 1000000
 * needs "de" before the noun. Pass progress as a bare number, because the string adds " %". In
 * rollbackFailed, error must be a finished sentence, as a new one follows it. Keep kbd and code
 * tags paired. Limits such as 24 hours, 30 seconds and five minutes are literal text, so changing
 * the behaviour means editing them here. WithoutImport and Disconnected variants are whole texts,
 * so edit both versions together.
 */
export const settings: Catalog<'es'>['settings'] = {
  title: 'Ajustes',
  sectionsLabel: 'Secciones de ajustes',
  tabs: {
    appearance: 'Aspecto',
    customization: 'Personalización',
    terminal: 'Terminal',
    browser: 'Navegador',
    transcribe: 'Dictado',
    paths: 'Rutas',
    alarms: 'Alarmas',
    shortcuts: 'Atajos',
    connections: 'Conexiones',
    application: 'Aplicación',
  },
  rows: {
    appearance: {
      language: {
        label: 'Idioma',
        keywords: 'configuración regional, traducción, idioma de la interfaz, idioma de visualización',
      },
      'color-theme': {
        label: 'Tema de color',
        keywords: 'tema, modo oscuro, modo claro, aspecto, colores',
      },
      'app-scale': {
        label: 'Escala de la aplicación',
        keywords: 'zoom, escala de la UI, más grande, más pequeño, tamaño',
      },
      'interface-font': {
        label: 'Tipo de letra de la interfaz',
        keywords: 'fuente de la UI, tipografía, tipo de letra',
      },
      'interface-size': {
        label: 'Tamaño de la interfaz',
        keywords: 'tamaño de letra de la UI, tamaño del texto',
      },
      'editor-font': {
        label: 'Tipo de letra del editor',
        keywords: 'fuente del código, monoespaciada, tipografía',
      },
      'editor-size': {
        label: 'Tamaño del editor',
        keywords: 'tamaño de letra del editor, tamaño del código',
      },
      'editor-line-height': {
        label: 'Altura de línea',
        keywords: 'altura de línea del editor, interlineado',
      },
    },
    customization: {
      'quota-indicator': {
        label: 'Mostrar el uso del agente en la barra de estado',
        keywords: 'barra de estado, cuota, límite de uso, indicador de uso',
      },
      'quota-agent': {
        label: 'Agente',
        keywords: 'agente de la barra de estado, agente de la cuota',
      },
      'quota-periods': {
        label: 'Límites',
        keywords:
          '5 horas, límite semanal, periodo de la cuota, límite del modelo, límite semanal del modelo',
      },
      'quota-value': {
        label: 'Mostrar',
        keywords: 'usado, restante, visualización de la cuota',
      },
      agents: {
        label: 'Agentes y reanudación',
        description: 'Comandos de inicio, menú +, Quick Ask y reanudación de los agentes instalados',
        keywords:
          'agentes, agente, reanudar, resume, comando de inicio, quick ask, nueva pestaña, claude, codex, pi',
      },
    },
    terminal: {
      'default-shell': {
        label: 'Shell predeterminado',
        keywords: 'ruta del shell, zsh, bash, fish, intérprete',
      },
      scrollback: {
        label: 'Líneas de historial',
        keywords: 'búfer de desplazamiento, búfer de historial, tamaño del búfer',
      },
      font: {
        label: 'Tipo de letra del terminal',
        keywords: 'monoespaciada, tipografía, fuente',
      },
      'font-size': {
        label: 'Tamaño de letra',
        keywords: 'tamaño de letra del terminal, tamaño del texto',
      },
      'line-height': {
        label: 'Altura de línea',
        keywords: 'altura de línea del terminal, interlineado',
      },
      cursor: {
        label: 'Cursor',
        keywords: 'estilo del cursor, bloque, barra, subrayado',
      },
      'scroll-speed': {
        label: 'Velocidad de desplazamiento',
        keywords: 'rueda del ratón, trackpad, desplazamiento',
      },
      'retain-sessions': {
        label: 'Conservar sesiones cuando se desconecta el último cliente',
        keywords: 'conservar sesiones, sesiones persistentes, sesiones en segundo plano',
      },
    },
    browser: {
      'agent-links': {
        label: 'Abrir enlaces de agentes',
        keywords: 'destino de los enlaces, navegador predeterminado, navegador externo',
      },
      homepage: {
        label: 'Página de inicio',
        keywords: 'página principal, página inicial, página de nueva pestaña',
      },
      profiles: {
        label: 'Perfiles',
        keywords: 'perfiles del navegador, cuentas, cookies, datos de sitios',
      },
      'profile-network': {
        label: 'Usar la red de la máquina',
        keywords: 'proxy, red remota, sitios internos, vpn, intranet',
      },
      'profile-continuation': {
        label: 'Continuar inicios de sesión en otros equipos',
        keywords:
          'inicio de sesión, inicios de sesión, iniciar sesión, compartir inicios de sesión, sincronizar inicios de sesión',
      },
      passwords: {
        label: 'Contraseñas',
        keywords: 'contraseñas guardadas, inicios de sesión, credenciales, importar de chrome',
      },
      passkeys: {
        label: 'Llaves de acceso',
        keywords: 'webauthn, llaves de seguridad, passkeys',
      },
      history: {
        label: 'Historial de navegación',
        keywords: 'historial del navegador, borrar historial, páginas visitadas',
      },
      'clear-data': {
        label: 'Todos los datos del navegador',
        keywords:
          'borrar datos del navegador, caché, cookies, almacenamiento de sitios, restablecer navegador',
      },
    },
    transcribe: {
      model: {
        label: 'Whisper Small Multilingual',
        keywords: 'modelo de transcripción, reconocimiento de voz, modelo de voz, descargar modelo',
      },
      language: {
        label: 'Idioma principal',
        keywords: 'idioma de transcripción, idioma de dictado, idioma de voz',
      },
      vocabulary: {
        label: 'Vocabulario personalizado',
        keywords: 'diccionario, nombres, términos, palabras',
      },
      microphone: {
        label: 'Micrófono',
        keywords: 'micro, dispositivo de entrada, entrada de audio',
      },
      shortcut: {
        label: 'Atajo de entrada por voz',
        keywords: 'dictado, voz, grabar, atajo de transcripción',
      },
    },
    paths: {
      'file-links': {
        label: 'Enlaces a archivos',
        keywords: 'abrir archivos, app predeterminada, acción de los enlaces a archivos',
      },
      'localhost-routing': {
        label: 'Enrutar URL de localhost por el servidor remoto',
        keywords: 'localhost, reenvío de puertos, túnel, loopback',
      },
    },
    alarms: {
      'task-done': {
        label: 'Tarea terminada',
        keywords: 'fin de tarea del terminal, comando terminado, alarma de tarea',
      },
      'agent-done': {
        label: 'Agente terminado',
        keywords: 'fin del agente, agente finalizado',
      },
      'agent-attention': {
        label: 'Atención y avisos del agente',
        keywords: 'necesita respuesta, solicitud de permiso, error del agente',
      },
      'quillfen-notifications': {
        label: 'Notificaciones de Quillfen',
        keywords: 'notificaciones de Workflow, quilfen notify',
      },
      delivery: {
        label: 'Entrega',
        keywords: 'entrega de notificaciones, en primer plano, solo en segundo plano',
      },
      sound: {
        label: 'Sonido',
        keywords: 'campanilla, sonido de alerta, sonido de notificación, silenciar',
      },
      test: {
        label: 'Enviar alarma de prueba',
        keywords: 'notificación de prueba, permiso de notificaciones',
      },
    },
    shortcuts: {
      keybindings: {
        label: 'Atajos de teclado',
        keywords: 'combinaciones de teclas, teclas rápidas, asignación de teclas',
      },
    },
    connections: {
      'device-access': {
        label: 'Acceso reciente de dispositivos',
        keywords: 'intentos de conexión, dispositivos, clientes conectados',
      },
      'saved-servers': {
        label: 'Servidores guardados',
        keywords: 'ssh, servidores, máquinas, hosts remotos',
      },
      'apple-sync': {
        label: 'Sincronización del perfil de Apple',
        keywords: 'icloud, sincronizar servidores, cloudkit',
      },
    },
    application: {
      'usage-data': {
        label: 'Datos de uso seudónimos',
        keywords: 'telemetría, analítica, privacidad, seguimiento',
      },
      'file-access': {
        label: 'Acceso a archivos de macOS',
        keywords: 'acceso total al disco, permisos de archivos, privacidad',
      },
      'file-cache': {
        label: 'Caché de archivos remotos abiertos',
        keywords: 'borrar caché, archivos temporales',
      },
      updates: {
        label: 'Actualizaciones de la aplicación',
        keywords: 'buscar actualizaciones, actualizar, versión',
      },
      'product-guide': {
        label: 'Guía del producto',
        keywords: 'tutorial, recorrido, primeros pasos, ayuda',
      },
      'browser-guide': {
        label: 'Guía del navegador',
        keywords: 'recorrido del navegador, tutorial del navegador',
      },
      terminate: {
        label: 'Finalizar el backend local y salir',
        keywords: 'salir, detener servicio, apagar, cerrar sesiones',
      },
    },
  },
  description: {
    connected:
      'Las preferencias de la app se aplican a todas las máquinas. Los ajustes del terminal se aplican al servicio conectado.',
    disconnected: 'Las preferencias de la app siguen disponibles aunque no haya ninguna máquina conectada.',
  },
  units: {
    pixels: '{{value}} px',
  },
  appearance: {
    colorThemes: {
      system: 'Usar ajuste del sistema',
      light: 'Claro',
      dark: 'Oscuro',
    },
  },
  terminal: {
    loading: 'Cargando los ajustes del terminal…',
    connectToEdit: 'Conecta una máquina para editar los ajustes del terminal.',
    defaultOption: '{{value}} (estándar)',
    originalOption: '{{value}} (original)',
    cursorStyles: {
      block: 'Bloque',
      bar: 'Barra',
      underline: 'Subrayado',
    },
  },
  browser: {
    setupIntro:
      'Configura tu navegador: elige una página de inicio e importa abajo las contraseñas guardadas. Después, guarda para empezar a navegar.',
    setupIntroWithoutImport:
      'Configura tu navegador: elige abajo una página de inicio. Después, guarda para empezar a navegar.',
    homepagePlaceholder: 'about:blank o https://example.com',
    homepageHint:
      'Solo se usa al abrir un navegador normal desde el menú +. Las Routes, las sesiones de revisión y las ventanas emergentes de los sitios web conservan la dirección que han solicitado.',
    historyDescription:
      'Páginas visitadas en el navegador de Quillfen con cualquier perfil. Los paneles del navegador solo restauran su última dirección.',
    clearHistory: 'Borrar historial',
    historyList: 'Historial del navegador',
    noHistory: 'Aún no hay historial de navegación.',
    clearDataDescription:
      'Borra la caché, las cookies y el almacenamiento de sitios de todos los perfiles en este equipo, así como el historial de navegación de Quillfen.',
    clearAll: 'Borrar todo…',
    confirmClearHistory: '¿Borrar el historial de navegación?',
    confirmClearAll:
      '¿Borrar todos los datos del navegador de {{machine}}? En este equipo, todos los perfiles cerrarán sesión en los sitios web y se borrará el historial de navegación.',
    securityTitle: 'Seguridad predeterminada',
    securityDescription:
      'Las páginas remotas se ejecutan aisladas, sin acceso al entorno de la app. Las solicitudes de permisos de los sitios web se deniegan y las ventanas nuevas se abren como pestañas del navegador de Quillfen.',
    profiles: {
      sectionLabel: 'Perfiles del navegador',
      description:
        'Cada perfil conserva sus propios inicios de sesión, cookies y almacenamiento de sitios. Cambia el perfil de una pestaña desde el avatar de la barra de herramientas del navegador. Los perfiles de {{machine}} pertenecen a esa máquina y los ve cualquier equipo conectado a ella.',
      descriptionDisconnected:
        'Cada perfil conserva sus propios inicios de sesión, cookies y almacenamiento de sitios. Cambia el perfil de una pestaña desde el avatar de la barra de herramientas del navegador. Los perfiles pertenecen a la máquina y los ve cualquier equipo conectado a ella.',
      add: 'Añadir perfil',
      connectToManage: 'Conecta una máquina para gestionar sus perfiles del navegador.',
      changeColor: 'Cambiar color',
      changeColorOf: 'Cambiar el color de {{name}}',
      profileLabel: 'Perfil {{name}}',
      nameOf: 'Nombre de {{name}}',
      siteData_one: '{{count}} cookie · {{cache}} de caché en este equipo',
      siteData_many: '{{count}} de cookies · {{cache}} de caché en este equipo',
      siteData_other: '{{count}} cookies · {{cache}} de caché en este equipo',
      readingSiteData: 'Leyendo los datos de sitios…',
      clearData: 'Borrar datos',
      deleteProfile: 'Eliminar perfil',
      deleteNamed: 'Eliminar {{name}}',
      networkDescription:
        'Desde otros equipos, las páginas se cargan a través de {{machine}}, incluidos sus sitios internos. Toda su red es accesible mientras haya abierta una pestaña así.',
      continuationDescription: 'Otros equipos usan los inicios de sesión de {{machine}}, un equipo a la vez.',
      turnOnAtMachine: 'Actívalo directamente en {{machine}}.',
      continuationNoKeychain:
        'Esta máquina no tiene un llavero compatible, así que los inicios de sesión no pueden continuar en otros equipos.',
      continuationKeychainUnavailable:
        'El Llavero no está disponible, así que los inicios de sesión no pueden continuar en otros equipos. ({{detail}})',
      continuationKeychainStoreFailed:
        'El Llavero no ha podido guardar la clave de inicio de sesión del navegador. ({{detail}})',
      confirmContinuationOn:
        '¿Permitir que los inicios de sesión de {{name}} continúen en otros equipos?\n\n{{machine}} conserva una copia cifrada de las cookies y del almacenamiento de sitios de este perfil, protegida por su Llavero. Cualquier equipo que se conecte a {{machine}} por SSH podrá usar estos inicios de sesión, un equipo a la vez. Actívalo solo en máquinas cuyo acceso SSH controles.',
      confirmContinuationOff:
        '¿Dejar de usar los inicios de sesión de {{name}} en otros equipos? Se eliminará la copia que {{machine}} conserva para ellos y los otros equipos volverán a usar sus propios inicios de sesión en este perfil.',
      confirmClearData:
        '¿Borrar las cookies, los datos de sitios y la caché del perfil {{name}} en este equipo? Se cerrará tu sesión en los sitios web de este perfil.',
      confirmDelete:
        '¿Eliminar el perfil {{name}}? Sus pestañas abiertas pasarán a Predeterminado, y se eliminarán sus inicios de sesión y sus datos de sitios en este equipo.',
      defaultName: 'Perfil {{index}}',
    },
    credentials: {
      passwordsLabel: 'Contraseñas guardadas',
      passwordsDescription:
        'Elige un perfil de Chrome para importar directamente las contraseñas guardadas. Las contraseñas permanecen cifradas en este Mac.',
      importFromChrome: 'Importar de Chrome…',
      pleaseWait: 'Espera…',
      imported_one: 'Se ha importado {{count}} inicio de sesión.',
      imported_many: 'Se han importado {{count}} de inicios de sesión.',
      imported_other: 'Se han importado {{count}} inicios de sesión.',
      noneInChromeProfile: 'No se han encontrado contraseñas guardadas en este perfil de Chrome.',
      hint: 'Elige una cuenta guardada debajo de un campo de inicio de sesión. Después de enviar un inicio de sesión, Quillfen te ofrece guardarlo o actualizarlo. Las contraseñas importadas no se sincronizan con Chrome.',
      hintWithoutImport:
        'Elige una cuenta guardada debajo de un campo de inicio de sesión. Después de enviar un inicio de sesión, Quillfen te ofrece guardarlo o actualizarlo.',
      savedLogins: 'Inicios de sesión guardados',
      noPasswords: 'Aún no hay contraseñas guardadas.',
      noUsername: 'Cuenta sin nombre de usuario',
      deleteLogin: 'Eliminar el inicio de sesión {{username}} de {{origin}}',
      neverSaveSites: 'Sitios que nunca guardan contraseñas',
      savingOff: 'El guardado de contraseñas está desactivado',
      allowSaving: 'Permitir guardar',
      passkeyImportNote: 'La importación de contraseñas de Chrome no transfiere las llaves de acceso.',
      passkeyStatus: {
        checking: 'Comprobando si el sistema admite llaves de acceso…',
        unsupported: 'Esta plataforma no admite las llaves de acceso del sistema.',
        entitlementRequired:
          'Esta versión necesita la aprobación de Apple para usar llaves de acceso en navegadores y un perfil de aprovisionamiento firmado.',
        permissionRequired:
          'macOS pedirá acceso a las llaves de acceso del navegador la primera vez que inicies sesión con una.',
        denied:
          'El acceso a las llaves de acceso está denegado. Permite Quillfen en Ajustes de macOS → Privacidad y seguridad → Acceso a llaves de acceso para navegadores web.',
        ready:
          'Las llaves de acceso del sistema están disponibles. Tu proveedor de credenciales conserva las claves privadas.',
        failed: 'No se ha podido cargar el componente nativo de llaves de acceso.',
      },
    },
  },
  transcribe: {
    modelDescription: 'Reconocimiento de voz local · q4 · aproximadamente 300 MB',
    downloadModel: 'Descargar modelo',
    downloadModelLabel: 'Descargar modelo de transcripción',
    deleteModel: 'Eliminar modelo',
    deleteModelLabel: 'Eliminar modelo de transcripción',
    vocabularyPlaceholder: 'Quillfen, Codex, Claude Code, nombres de proyectos, nombres de personas',
    vocabularyHint:
      'Escribe nombres y términos frecuentes separados por comas o saltos de línea. Whisper los recibe como vocabulario de contexto.',
    systemDefaultMicrophone: 'Predeterminado del sistema',
    unavailableMicrophone: 'Micrófono elegido anteriormente (no disponible)',
    numberedMicrophone: 'Micrófono {{index}}',
    allowAndRefresh: 'Permitir y actualizar',
    microphonesAvailable_one: '{{count}} entrada de micrófono disponible.',
    microphonesAvailable_many: '{{count}} de entradas de micrófono disponibles.',
    microphonesAvailable_other: '{{count}} entradas de micrófono disponibles.',
    noMicrophone:
      'No se ve ningún micrófono en este momento. Conecta un dispositivo de entrada y, después, permite el acceso y actualiza.',
    shortcutDescription:
      'Pulsa <kbd>⌘E</kbd> para grabar, <kbd>Enter</kbd> para transcribir e insertar, o <kbd>⌘E</kbd>/<kbd>Esc</kbd> para cancelar. El modelo libera su memoria tras cinco minutos de inactividad y se vuelve a cargar automáticamente en la siguiente grabación.',
    modelStatus: {
      downloading: 'Descargando {{progress}} %',
      ready: 'Cargado y listo',
      downloaded: 'Descargado',
      notDownloaded: 'No descargado',
    },
    languages: {
      auto: 'Detectar automáticamente',
      ko: 'Coreano',
      en: 'Inglés',
      ja: 'Japonés',
      zh: 'Chino',
      es: 'Español',
      fr: 'Francés',
      de: 'Alemán',
      pt: 'Portugués',
    },
  },
  paths: {
    openInQuillfen: 'Abrir en Quillfen',
    openInDefaultApp: 'Abrir en la app predeterminada',
    fileLinksHint:
      'Se aplica a los enlaces a archivos de este Mac y de las máquinas remotas. Las carpetas se abren en Archivos.',
    localhostHint:
      'Las URL de localhost, de loopback y de escucha comodín se enrutan por el servidor remoto. Las demás direcciones web se abren directamente en tu navegador.',
  },
  alarms: {
    introTitle: 'Alarmas de escritorio',
    introDescription:
      'Al hacer clic en una alarma se abren el espacio de trabajo, la pestaña y el panel que la han generado.',
    taskDoneDescription:
      'Avisa cuando termina una tarea del terminal o sale su shell, con el comando o el código de salida observados.',
    agentDoneDescription:
      'Avisa cuando un agente termina o sale, con su título en Historial de agentes si está disponible.',
    agentAttentionDescription:
      'Avisa cuando un agente necesita una respuesta o un permiso, o comunica un error.',
    quillfenNotificationsDescription:
      'Avisa cuando un Workflow, un agente (quilfen_notify) o el comando quilfen notify envía un mensaje. Los mensajes que el mismo origen envíe en los 30 segundos siguientes se agrupan en un solo aviso con un resumen; las repeticiones exactas se descartan.',
    soundDescription: 'Reproduce la breve campanilla característica de Quillfen.',
    openSettings: 'Abrir Ajustes',
    sendingTest: 'Enviando alarma de prueba…',
    deliveryOptions: {
      backgroundOnly: 'Solo cuando la app no está en primer plano',
      always: 'Siempre, incluso mientras usas la app',
    },
    permission: {
      granted: 'Las notificaciones están permitidas. Prueba el sonido de Quillfen y los ajustes de entrega.',
      denied: 'Las notificaciones están bloqueadas en Ajustes del Sistema de macOS.',
      default: 'Aún no se ha solicitado el permiso de notificaciones.',
      notGranted:
        'No se ha concedido el permiso de notificaciones. Permite Quillfen Terminal en Ajustes del Sistema de macOS.',
    },
    test: {
      title: 'Prueba de alarma de Quillfen',
      subtitle: 'Las alarmas de escritorio funcionan',
      body: 'Los ajustes de sonido y de entrega se aplican a las alarmas reales de terminales y agentes.',
    },
  },
  shortcuts: {
    instructions:
      'Haz clic en un campo y pulsa un atajo. Los comandos usan combinaciones de teclas directas de macOS; no hay modo de prefijo.',
  },
  connections: {
    deviceAccessDescription:
      'La última conexión identificada de cada dispositivo desde que se inició el servicio.',
    unknownDevice: 'Dispositivo desconocido',
    unknownClient: 'Cliente desconocido',
    unknownTime: 'Hora desconocida',
    unknownId: 'desconocido',
    connectedNow: 'Conectado ahora',
    disconnected: 'Desconectado',
    rejected: 'Rechazado: {{reason}}',
    incompatibleClient: 'cliente incompatible',
    deviceId: 'ID {{id}}',
    noAttempts: 'Aún no hay intentos de conexión de dispositivos identificados.',
    savedServersDescription: 'Máquinas a las que puede conectarse esta app de escritorio.',
    serverSettings: 'Ajustes del servidor',
    noServers: 'No hay servidores remotos guardados.',
    syncHelperMissing: 'El asistente firmado no está instalado',
    checking: 'Comprobando…',
    syncing: 'Sincronizando…',
    syncNow: 'Sincronizar ahora',
  },
  application: {
    usageDataDescription:
      'Solo comparte con PostHog, en Estados Unidos, un ID de instalación aleatorio, la versión de Quillfen, el sistema operativo, la arquitectura del procesador y la hora de uso o actualización. Nunca se recopila contenido de terminales, servidores, archivos ni del navegador. Los cambios se aplican de inmediato.',
    usageDataToggle: 'Compartir datos de uso seudónimos',
    fileAccessDescription:
      'Añade Quillfen Service a Acceso total al disco para que los agentes de IA de Quillfen puedan explorar los archivos de tus proyectos y trabajar con ellos. Puedes repetir la configuración guiada en cualquier momento.',
    setUpAccess: 'Configurar acceso…',
    fileCacheDescription:
      'Los archivos abiertos en aplicaciones locales se reutilizan durante 24 horas y después se eliminan la próxima vez que la app acceda a la caché.',
    clearCache: 'Borrar caché',
    fileCacheCleared: 'Se ha borrado la caché de archivos remotos abiertos',
    updatesDescription:
      'Consulta el canal de versiones firmadas y elige si quieres descargar una actualización disponible.',
    checking: 'Comprobando…',
    checkForUpdates: 'Buscar actualizaciones…',
    productGuideDescription:
      'Vuelve a recorrer los servidores, los espacios de trabajo, los agentes y los paneles.',
    showGuide: 'Mostrar guía',
    browserGuideDescription: 'Descubre lo que el navegador de Quillfen puede hacer con tus agentes.',
    terminateDescription:
      'Finaliza definitivamente todas las sesiones de terminal locales, detiene el servicio en segundo plano y sale de la app.',
    confirmTerminate:
      '¿Finalizar todas las sesiones de terminal locales, detener el servicio en segundo plano de Quillfen y salir de la app? Los procesos en ejecución finalizarán definitivamente.',
    terminating: 'Finalizando…',
    terminateAndQuit: 'Finalizar y salir…',
  },
  server: {
    addTitle: 'Añadir servidor SSH',
    editTitle: 'Editar servidor SSH',
    discover: 'Buscar en la LAN',
    discovering: 'Buscando en la LAN…',
    name: 'Nombre',
    host: 'Host',
    port: 'Puerto',
    username: 'Nombre de usuario',
    identityHeading: '1. Identidad del servidor',
    identityDescription: 'Verifica que este es el servidor al que querías conectarte.',
    verifiedHostKey: 'Clave de host verificada',
    scanHostKeys: 'Buscar claves de host',
    scanning: 'Buscando…',
    scanAgain: 'Volver a buscar',
    fingerprintHint:
      'Elige ED25519 si está disponible. Antes de guardar, confirma la huella en el servidor con <code>{{command}}</code>.',
    loginHeading: '2. Inicio de sesión',
    loginDescription: 'Elige cómo se autentica el usuario indicado arriba una vez verificado el servidor.',
    identityFile: 'Archivo de identidad (solo este Mac)',
    proxyJump: 'ProxyJump (solo este Mac)',
    credential: 'Credencial',
    password: 'Contraseña',
    keepSavedCredential: 'Déjalo en blanco para conservar la credencial guardada',
    showPassword: 'Mostrar contraseña',
    hidePassword: 'Ocultar contraseña',
    privateKey: 'Clave privada PEM',
    syncKeychain: 'Sincronizar credencial con el Llavero de iCloud',
    syncKeychainUnavailable:
      'Sincronizar credencial con el Llavero de iCloud (asistente firmado no disponible)',
    noHostKeys: 'No se ha recibido ninguna clave de host compatible.',
    rollbackFailed: '{{error}} Tampoco se ha podido restaurar la credencial: {{cleanupError}}',
    credentialKinds: {
      systemAgent: 'Agente SSH / config del sistema',
      deviceKey: 'Archivo de identidad indicado arriba',
      keychainPassword: 'Contraseña en el Llavero',
      keychainKey: 'Clave privada en el Llavero',
    },
  },
  errors: {
    homepageInvalid: 'La página de inicio del navegador debe ser una dirección web válida.',
    homepageScheme: 'La página de inicio del navegador debe usar HTTP o HTTPS.',
    homepageTooLong: 'La página de inicio del navegador es demasiado larga.',
  },
}
