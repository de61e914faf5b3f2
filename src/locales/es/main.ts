/*
 * Supplies Spanish text for the application menu, native dialogs, the quit prompt, update and
 * service status, alarm delivery results and file transfers. Each entry is a static string picked
 * by key, and the caller provides the values for the double-brace placeholders. Unlike the guide,
 * nothing here refers to another catalog through $t, so these strings can be resolved on their
 * own.
 */
import type { Catalog } from '../catalog'

/**
 * Placeholder names are part of the contract with the caller: translate the words around them,
 * never the names inside the braces. With service 2.1, mcp 5 and installed 1.8, updateRequired
 * reads "Hay que actualizar el servicio 2.1 para MCP 5 (instalado: 1.8)." Word order may change
 * freely because values are matched by name, not position. Supply bare values, since the strings
 * add their own punctuation: destinationExists already puts quotes around path. In quit, transfers
 * is a complete sentence separate from detail, so it can be shown or left out without touching the
 * session warning. A trailing ellipsis marks menu commands that lead to a further step.
 */
export const main: Catalog<'es'>['main'] = {
  menu: {
    about: 'Acerca de {{name}}',
    checkForUpdates: 'Buscar actualizaciones…',
    hide: 'Ocultar {{name}}',
    hideOthers: 'Ocultar otros',
    showAll: 'Mostrar todo',
    quit: 'Salir de {{name}}',
    file: 'Archivo',
    openAsWorkspace: 'Abrir archivo o carpeta como espacio de trabajo…',
    closeView: 'Cerrar vista',
    edit: 'Edición',
    undo: 'Deshacer',
    redo: 'Rehacer',
    cut: 'Cortar',
    copy: 'Copiar',
    paste: 'Pegar',
    pasteAndMatchStyle: 'Pegar con el mismo estilo',
    delete: 'Eliminar',
    selectAll: 'Seleccionar todo',
    view: 'Visualización',
    zoomIn: 'Ampliar',
    zoomOut: 'Reducir',
    actualSize: 'Tamaño real',
    toggleFullScreen: 'Activar/desactivar pantalla completa',
    window: 'Ventana',
    minimize: 'Minimizar',
    zoom: 'Zoom',
    bringAllToFront: 'Traer todo al frente',
  },
  dialogs: {
    openWorkspaceFailed: {
      title: 'No se ha podido abrir el espacio de trabajo',
      detail: 'No se ha podido leer el archivo o la carpeta que has elegido.',
    },
    choosePath: {
      replaceQuestion: 'Este archivo ya existe. ¿Quieres reemplazarlo?',
    },
    downloadToLocal: {
      title: 'Descargar en local',
    },
    uploadToRemote: {
      title: 'Subir al remoto',
      button: 'Subir',
    },
    agentLink: {
      title: 'Abrir enlace del agente',
      message: '¿Dónde quieres abrir este enlace?',
      quillfenBrowser: 'Navegador de Quillfen',
      defaultBrowser: 'Navegador predeterminado',
    },
    fileNotFound: {
      title: 'Archivo no encontrado',
      message: 'No se ha encontrado el archivo.',
    },
  },
  openElsewhere: '{{name}} está abierto en otra pantalla. Ciérralo allí para abrirlo aquí.',
  quit: {
    message: '¿Salir de {{name}}?',
    detail:
      'Las sesiones de terminal siguen activas en el servicio en segundo plano. Si macOS se reinicia, se apaga o instala una actualización, se cerrarán todas las sesiones de terminal de este Mac.',
    transfers: 'Las transferencias de archivos en curso se cancelarán.',
    confirm: 'Salir',
  },
  updates: {
    unsupported: 'Las actualizaciones solo están disponibles en las versiones empaquetadas para macOS.',
    notHere:
      '{{name}} no puede actualizarse aquí por sí mismo. Actualízalo del mismo modo en que lo instalaste.',
    upToDate: '{{name}} está actualizado.',
    available: '{{name}} {{version}} está disponible.',
    availableDetail:
      'La descarga se realiza en segundo plano. Tus sesiones de terminal persistentes seguirán disponibles durante el reinicio.',
    download: 'Descargar actualización',
    checkFailed: 'No se ha podido buscar actualizaciones.',
    unknownError: 'Error de actualización desconocido',
  },
  agentService: {
    connected: 'El servicio de Quillfen conectado ofrece MCP {{mcp}}.',
    notInstalled: 'Instala el servicio local de Quillfen antes de añadir integraciones de agentes.',
    clientUpdateRequired:
      'El servicio {{service}} es más reciente que Quillfen Terminal {{client}}; actualiza primero el cliente.',
    updateRequired: 'Hay que actualizar el servicio {{service}} para MCP {{mcp}} (instalado: {{installed}}).',
    legacy: 'antiguo',
    readyWithMcp: 'El servicio {{service}} con MCP {{mcp}} está listo.',
    unverified: 'No se ha podido verificar la versión del servicio instalado.',
    ready: 'El servicio {{service}} está listo.',
  },
  alarms: {
    suppressed: 'La app está en primer plano, así que el ajuste de entrega ha silenciado esta alarma.',
    unsupported: 'Este entorno no admite notificaciones nativas.',
    unconfirmed:
      'macOS no ha confirmado la entrega de la notificación. Comprueba el permiso de notificaciones y que la app esté firmada.',
  },
  machines: {
    left: 'La ventana muestra ahora otra máquina, así que esto no se ha hecho.',
  },
  transfers: {
    uploadCanceled: 'Subida cancelada. Se ha eliminado el archivo remoto incompleto.',
    destinationExists: 'Ya existe un archivo en “{{path}}”.',
  },
}
