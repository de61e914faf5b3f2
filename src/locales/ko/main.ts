/*
 * Provides the Korean text for the application menu, native-style dialogs, the quit prompt, and
 * messages about updates, the agent service, alarms, machines and file transfers. It is plain
 * data: each entry is a finished sentence or label, and the values that vary, such as the app
 * name, versions or a path, enter through {{...}} placeholders. Unlike the guide texts, these
 * strings refer to no other entry, so each can be edited without following a lookup elsewhere.
 */
import type { Catalog } from '../catalog'

/**
 * Korean object and subject particles depend on whether the preceding word ends in a consonant,
 * which is unknown for an inserted value. Hence the paired forms 을(를) and 이(가) after {{name}},
 * {{version}} or {{service}}: name "앱" and version "1.2.0" give "앱 1.2.0을(를) 사용할 수 있습니다." A new
 * string that puts such a particle after a placeholder needs the same pair. In updateRequired,
 * {{service}} is the version to move to and {{installed}} the one present, so swapping them would
 * reverse the message. The menu's zoom belongs with the window commands, apart from zoomIn and
 * zoomOut, which sit with the view commands.
 */
export const main: Catalog<'ko'>['main'] = {
  menu: {
    about: '{{name}} 정보',
    checkForUpdates: '업데이트 확인…',
    hide: '{{name}} 가리기',
    hideOthers: '기타 가리기',
    showAll: '모두 보기',
    quit: '{{name}} 종료',
    file: '파일',
    openAsWorkspace: '파일 또는 폴더를 워크스페이스로 열기…',
    closeView: '보기 닫기',
    edit: '편집',
    undo: '실행 취소',
    redo: '실행 복귀',
    cut: '오려두기',
    copy: '복사하기',
    paste: '붙여넣기',
    pasteAndMatchStyle: '붙여넣고 스타일 일치시키기',
    delete: '삭제',
    selectAll: '모두 선택',
    view: '보기',
    zoomIn: '확대',
    zoomOut: '축소',
    actualSize: '실제 크기',
    toggleFullScreen: '전체 화면 전환',
    window: '윈도우',
    minimize: '최소화',
    zoom: '확대/축소',
    bringAllToFront: '모두 앞으로 가져오기',
  },
  dialogs: {
    openWorkspaceFailed: {
      title: '워크스페이스를 열 수 없습니다',
      detail: '선택한 파일 또는 폴더를 읽을 수 없습니다.',
    },
    choosePath: {
      replaceQuestion: '이 파일이 이미 있습니다. 대치하시겠습니까?',
    },
    downloadToLocal: {
      title: '로컬로 다운로드',
    },
    uploadToRemote: {
      title: '원격으로 업로드',
      button: '업로드',
    },
    agentLink: {
      title: '에이전트 링크 열기',
      message: '이 링크를 어디에서 여시겠습니까?',
      quillfenBrowser: 'Quillfen 브라우저',
      defaultBrowser: '기본 브라우저',
    },
    fileNotFound: {
      title: '파일을 찾을 수 없음',
      message: '파일을 찾을 수 없습니다.',
    },
  },
  openElsewhere: '{{name}}이(가) 다른 디스플레이에서 열려 있습니다. 여기에서 열려면 그곳에서 종료하세요.',
  quit: {
    message: '{{name}}을(를) 종료하시겠습니까?',
    detail:
      '터미널 세션은 백그라운드 서비스에서 계속 실행됩니다. macOS가 다시 시작되거나 종료되거나 업데이트를 설치하는 경우에는 이 Mac의 모든 터미널 세션이 닫힙니다.',
    transfers: '진행 중인 파일 전송은 취소됩니다.',
    confirm: '종료',
  },
  updates: {
    unsupported: '업데이트는 패키지로 배포된 macOS 빌드에서 사용할 수 있습니다.',
    notHere: '여기에서는 {{name}}이(가) 스스로 업데이트할 수 없습니다. 설치한 방법으로 업데이트하세요.',
    upToDate: '{{name}}이(가) 최신 버전입니다.',
    available: '{{name}} {{version}}을(를) 사용할 수 있습니다.',
    availableDetail:
      '다운로드는 백그라운드에서 진행됩니다. 유지되는 터미널 세션은 앱이 다시 시작되는 동안에도 계속 실행됩니다.',
    download: '업데이트 다운로드',
    checkFailed: '업데이트를 확인할 수 없습니다.',
    unknownError: '알 수 없는 업데이트 오류',
  },
  agentService: {
    connected: '연결된 Quillfen 서비스가 MCP {{mcp}}을(를) 제공합니다.',
    notInstalled: '에이전트 통합을 추가하기 전에 로컬 Quillfen 서비스를 설치하세요.',
    clientUpdateRequired:
      '서비스 {{service}}이(가) Quillfen Terminal {{client}}보다 최신 버전입니다. 먼저 앱을 업데이트하세요.',
    updateRequired:
      'MCP {{mcp}}을(를) 사용하려면 서비스 {{service}}을(를) 업데이트해야 합니다(설치된 버전: {{installed}}).',
    legacy: '이전 방식',
    readyWithMcp: 'MCP {{mcp}}을(를) 제공하는 서비스 {{service}}이(가) 준비되었습니다.',
    unverified: '설치된 서비스의 버전을 확인할 수 없습니다.',
    ready: '서비스 {{service}}이(가) 준비되었습니다.',
  },
  alarms: {
    suppressed: '앱을 사용 중이어서 전달 설정에 따라 이 알람을 표시하지 않았습니다.',
    unsupported: '이 환경에서는 시스템 알림을 지원하지 않습니다.',
    unconfirmed: 'macOS에서 알림 전달이 확인되지 않았습니다. 알림 권한과 앱의 코드 서명을 확인하세요.',
  },
  machines: {
    left: '창이 이제 다른 머신을 표시하고 있어 이 작업은 실행되지 않았습니다.',
  },
  transfers: {
    uploadCanceled: '업로드를 취소했습니다. 완료되지 않은 원격 파일은 제거되었습니다.',
    destinationExists: '"{{path}}"에 이미 파일이 있습니다.',
  },
}
