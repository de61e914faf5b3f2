/*
 * Gives the Korean text for the main window around the settings: connection states, terminal
 * panes, dictation, the search palette, service installation and updates, notifications, folder
 * choice and the permission guide. Most failure states pair a title that names the problem with a
 * detail that says what still runs and what the user can do next. The sentence that terminals and
 * agents keep running on the machine recurs in several connection states, so a change to that
 * promise has to be made in each of them. Search prefixes use the same four keys as the search
 * step of the product tour.
 */
import type { Catalog } from '../catalog'

/**
 * Some facts are typed out here and must be updated by hand. "설정 › 받아쓰기" and "에이전트 실행·이어 하기" copy
 * settings labels without a lookup, and the limits of 10 minutes, 24 hours and 14 days are literal
 * text. Since Korean plurals cannot single out one item, dropUpload has titleOne with the file
 * name beside titleMany_other with a count. In merged_other, 외 means "besides", so count must
 * leave out the labelled item: label "빌드" and count 3 read "빌드 · 외 3개", four in total.
 * taglineFirst ends on an object particle and makes sense only when taglineSecond follows.
 */
export const shell: Catalog<'ko'>['shell'] = {
  connection: {
    connecting: '{{machine}}에 연결하는 중…',
    reconnecting: '{{machine}}에 다시 연결하는 중…',
    detachedSessions: '터미널과 에이전트는 머신에서 계속 실행되며, 다시 연결하면 그대로 이어집니다.',
    retryingAutomatically: '백그라운드에서 자동으로 다시 시도하고 있습니다.',
    notConnected: {
      title: '{{machine}}에 연결되어 있지 않습니다',
      detail:
        '계속하려면 다시 연결하세요. 터미널과 에이전트는 머신에서 계속 실행되며, 다시 연결하면 그대로 이어집니다.',
    },
    lockedKey: {
      title: 'SSH 키가 잠겨 있습니다',
      detail:
        'SSH 키가 암호 문구로 보호되어 있고 SSH 에이전트에 등록되어 있지 않습니다. 이 컴퓨터의 터미널에서 ssh-add로 잠금을 해제한 다음 다시 시도하세요.',
    },
    authentication: {
      title: 'SSH 인증에 실패했습니다',
      detail:
        '저장된 주소에 연결했지만 SSH 자격 증명이 거부되었습니다. 다른 자격 증명을 선택하거나 동기화하세요.',
    },
    hostKey: {
      title: 'SSH 호스트의 식별 정보가 변경되었습니다',
      detail:
        '연결이 차단되었습니다. 이 프로필을 업데이트하기 전에 신뢰할 수 있는 경로로 이전 지문과 새 지문을 확인하세요.',
    },
    otherService: {
      title: '{{machine}}이(가) 다른 서비스로 응답합니다',
      detail:
        '서버가 새로 설정되었거나 다른 머신이 그 주소를 사용하고 있을 수 있습니다. 예상한 변경이라면 서버를 삭제한 후 다시 추가하세요.',
    },
    install: {
      title: '원격 서비스를 설치해야 합니다',
      detail: '서명된 서비스 파일이 없거나, 호환되지 않거나, 이 호스트에 설치할 수 없습니다.',
    },
    appUpdate: {
      title: 'Quillfen Terminal을 업데이트해야 합니다',
      detail:
        '이 머신에서 더 새로운 서비스가 실행되고 있습니다. 앱을 업데이트한 다음 다시 연결하세요. 서비스는 이전 버전으로 되돌리지 않습니다.',
    },
    notInstalled: {
      title: '{{machine}}에 Quillfen 서비스가 없습니다',
      detail: '터미널과 에이전트는 이 프로그램에서 실행됩니다. 설치하려면 다시 연결하세요.',
    },
    serviceUpdate: {
      title: '서비스를 업데이트해야 합니다',
      detail: '앱과 서비스의 버전이 일치하지 않습니다. 다시 연결하여 업데이트를 확인하세요.',
    },
    credential: {
      title: '자격 증명을 사용할 수 없습니다',
      detail: '프로필은 사용할 수 있지만, 키체인의 자격 증명이 아직 이 Mac에 도착하지 않았습니다.',
    },
    offline: {
      title: '{{machine}}이(가) 오프라인입니다',
      detail:
        'SSH 또는 서비스 연결을 사용할 수 없습니다. 터미널과 에이전트는 머신에서 계속 실행되며, 다시 연결하면 그대로 이어집니다.',
    },
  },
  windowFailure: {
    title: '{{machine}}을(를) 표시할 수 없습니다',
    detail:
      '창에 그릴 수 없는 내용이 있습니다. 터미널과 에이전트는 머신에서 계속 실행됩니다. 다시 시도하거나 다른 머신을 선택하세요.',
  },
  terminal: {
    missingPath: '이 경로에 파일이 없습니다',
    openLinkFailed: '링크를 열 수 없습니다',
    awaitingFolder: '이 터미널의 폴더가 응답하기를 기다리는 중…',
    fitFailed: '터미널 크기를 맞출 수 없습니다',
    dragToMove: '드래그하여 {{name}} 이동',
    maximize: '터미널 페인 최대화',
    maximizeWithShortcut: '터미널 페인 최대화({{shortcut}})',
    closePane: '터미널 페인 닫기',
    inputLabel: '{{name}} 터미널 입력',
    scrollToLatest: '최신 출력으로 스크롤',
    scrollToLatestLabel: '최신 터미널 출력으로 스크롤',
    untitledTab: '탭',
    dropUpload: {
      titleOne: '“{{name}}”을(를) 이 서버에 업로드하시겠습니까?',
      titleMany_other: '파일 {{count}}개를 이 서버에 업로드하시겠습니까?',
      detail:
        '이 터미널은 서버에서 실행되므로 이 컴퓨터의 파일을 열 수 없습니다. Quillfen이 끌어다 놓은 파일을 먼저 업로드한 다음 서버 경로를 입력합니다.',
      temporary: '임시 폴더',
      temporaryDetail: '서버에 있는 비공개 폴더입니다. 파일은 24시간 후에 삭제됩니다.',
      pane: '페인 폴더',
      paneDetail: '이 페인이 열린 폴더입니다. 같은 이름의 파일이 있으면 대치하지 않고 업로드를 중단합니다.',
      paneUnavailable: '이 페인의 폴더를 알 수 없습니다.',
      uploadToPane: '페인 폴더에 업로드',
      uploadToTemporary: '임시 폴더에 업로드',
      failed: '끌어다 놓은 파일을 업로드할 수 없습니다',
      foldersSkipped_other: '폴더 {{count}}개를 업로드하지 않았습니다',
      foldersSkippedDetail: '파일만 업로드할 수 있습니다. 폴더 안의 파일을 끌어다 놓으세요.',
    },
    search: {
      label: '터미널 출력 검색',
      placeholder: '찾기',
      previous: '이전 결과',
      next: '다음 결과',
      close: '검색 닫기',
    },
    review: {
      show_other: '연결된 리뷰 화면 {{count}}개 보기',
      underReview: '리뷰 중',
      open: '{{detail}} · 열림',
      closed: '{{detail}} · 닫힘',
      disconnect: '리뷰 연결 해제',
      disconnectNamed: '{{name}} 연결 해제',
      disconnected: '이 터미널은 리뷰하는 에이전트와 연결이 끊어졌습니다.',
    },
  },
  launch: {
    starting: 'Quillfen Terminal 시작 중',
    taglineFirst: '작업, 에이전트, 터미널을',
    taglineSecond: '모두 한곳에서.',
    preparing: '워크스페이스 준비 중',
  },
  transcription: {
    reminder: '녹음은 10분으로 제한됩니다.',
    endingSoon: '1분 후에 녹음이 자동으로 종료됩니다.',
    limitReached: '10분 한도에 도달했습니다. 녹음을 받아쓰는 중…',
    failed: '받아쓰기에 실패했습니다.',
    unloaded: '받아쓰기 모델이 메모리에서 해제되었습니다.',
    downloadFailed: '모델을 다운로드하지 못했습니다.',
    downloadFirst: '먼저 설정 › 받아쓰기에서 Whisper Small을 다운로드하세요.',
    loadingModel: '음성 모델 불러오는 중…',
    preparingMicrophone: '마이크 준비 중…',
    transcribing: '받아쓰는 중…',
    microphoneBlocked: 'macOS 개인정보 보호 및 보안 설정에서 마이크 접근이 차단되어 있습니다.',
    noMicrophone:
      '마이크를 찾을 수 없습니다. 마이크를 연결하거나 설정 › 받아쓰기에서 다른 입력을 선택하세요.',
    allowMicrophone:
      '마이크 접근이 차단되어 있습니다. macOS 개인정보 보호 및 보안 설정에서 Quillfen Terminal을 허용하세요.',
    microphoneFailed: '마이크에 접근할 수 없습니다.',
    tooShort: '녹음이 너무 짧습니다.',
    noSpeech: '음성이 감지되지 않았습니다.',
    inputLevel: '마이크 입력 레벨',
    insert: '삽입',
    transcribeAndInsert: '받아써서 삽입',
    cancel: '받아쓰기 취소',
  },
  search: {
    placeholder: '세션, 히스토리, 파일, 설정 검색',
    searchingFiles: '파일 검색 중…',
    topHit: '최고 일치 항목',
    noMatches: '일치하는 항목 없음',
    nothingOpen: '열린 세션이나 최근 대화 없음',
    notConnected: '세션과 파일을 검색하려면 머신에 연결하세요',
    untitledConversation: '제목 없는 대화',
    terminalSubtitle: '터미널 · {{workspace}}',
    agentTab: '에이전트 › {{tab}}',
    serverConnected: '연결됨 · {{detail}}',
    ask: {
      subtitle: '{{agent}}에게 묻기 · {{workspace}}의 새 세션',
      notInstalled:
        '이 머신에 설치된 코딩 에이전트가 없습니다 · 에이전트 관리 › 에이전트 실행·이어 하기에서 설정하세요',
      notEnabled:
        'Quick Ask용으로 켜진 에이전트가 없습니다 · 에이전트 관리 › 에이전트 실행·이어 하기에서 켜세요',
      checking: '설치된 에이전트 확인 중…',
      agent: '에이전트',
    },
    groups: {
      session: '세션',
      server: '서버',
      history: '에이전트 히스토리',
      file: '파일',
      command: '명령 및 설정',
      web: '웹 · 묻기',
    },
    hints: {
      resume: '이어 하기',
      run: '실행',
      goTo: '이동',
      search: '검색',
      ask: '묻기',
      connect: '연결',
    },
    footer: {
      open: '↵ 열기',
      nextGroup: '⇥ 다음 그룹',
      prefixes: {
        command: '명령',
        session: '세션',
        history: '히스토리',
        file: '파일',
      },
    },
  },
  toast: {
    stack: '시스템 메시지',
    showItems_other: '항목 {{count}}개 보기',
    dismiss: '메시지 닫기',
  },
  serviceUpdate: {
    install: {
      eyebrow: 'Quillfen 서비스',
      title: 'Quillfen 서비스 설치',
      introduction:
        '{{machine}}에는 아직 Quillfen 서비스가 없습니다. 터미널과 에이전트는 이 프로그램에서 실행됩니다.',
      consequence: '사용자 계정 전용으로 홈 폴더에 설치됩니다.',
      confirm: '서비스 설치',
      progressTitle: 'Quillfen 서비스 설치 중',
      progressDetail: '{{machine}}에 서비스를 설치하고 연결하는 중입니다. 느린 회선에서는 몇 분 걸립니다.',
    },
    migration: {
      title: '터미널 세션의 저장 위치를 변경해야 합니다',
      introduction:
        '불편을 드려 죄송합니다. 이전 버전의 Quillfen은 터미널 연결 파일을 macOS 임시 저장소에 보관했는데, 세션이 실행 중일 때도 시스템이 이 파일을 제거할 수 있습니다.',
      consequence:
        '{{machine}}을(를) 업데이트하면 남아 있는 모든 세션 연결을 Quillfen의 보호된 앱 저장소로 옮긴 다음 다시 연결합니다. 기존 터미널과 에이전트는 계속 실행됩니다. 임시 파일이 이미 제거된 세션은 복구할 수 없습니다.',
      confirm: '업데이트하고 세션 옮기기',
    },
    normal: {
      title: 'Quillfen 서비스 업데이트',
      introduction: '이 앱에서 연결하려면 {{machine}}의 Quillfen 서비스를 업데이트해야 합니다.',
      consequence: '서비스가 다시 연결되는 동안에도 터미널과 에이전트는 계속 실행됩니다.',
      confirm: '서비스 업데이트',
    },
  },
  notifications: {
    update: {
      title: '새 버전을 사용할 수 있습니다',
      body: 'Quillfen {{version}}을(를) 설치할 수 있습니다.',
      source: 'Quillfen 업데이트',
      install: '업데이트',
      skip: '이 버전 건너뛰기',
    },
    loadFailed: '알림을 불러올 수 없습니다. 다시 시도하세요.',
    markFailed: '알림을 불러오거나 읽음으로 표시할 수 없습니다. 다시 시도하세요.',
    view: '알림 보기',
    dismiss: '알림 닫기',
    paneClosed: '페인 닫힘',
    merged_other: '{{label}} · 외 {{count}}개',
    today: '오늘',
    yesterday: '어제',
    closedPane: {
      title: '이 페인은 더 이상 열려 있지 않습니다',
      detail: '이 알림에 연결된 페인이 닫혔습니다.',
    },
    source: {
      workflow: '워크플로우 · {{name}}',
      agent: '에이전트',
    },
    actions: {
      openPane: '페인 열기',
      openRun: '실행 열기',
      openSettings: '설정 열기',
      addNoDaemon: '--no-daemon 추가',
    },
    missed: {
      title_other: 'Quillfen 알림 {{count}}개',
      subtitle: '읽지 않은 알림',
      body: '놓친 알림이 있습니다. 알림을 열어 확인하세요.',
    },
    time: {
      justNow: '방금',
      minutes_other: '{{count}}분',
      hours_other: '{{count}}시간',
    },
    history: {
      title: '알림',
      subtitle: '{{machine}} · 최근 14일',
      close: '알림 닫기',
      empty: '알림 없음',
      emptyDetail:
        '최근 14일 동안의 워크플로우, 에이전트, <code>quilfen notify</code> 메시지가 여기에 표시됩니다.',
    },
  },
  workspaceFolder: {
    chooseOn: '{{machine}}에서 워크스페이스 선택',
    changeOn: '{{machine}}에서 워크스페이스 폴더 변경',
    changeFor: '{{name}} 폴더 변경',
    newWorkspace: '새 워크스페이스',
    nameFirst: '워크스페이스의 이름을 정한 다음 기본 디렉터리를 선택하세요.',
    browsingOn: '<strong>{{machine}}</strong>의 디렉터리 탐색 중',
    close: '디렉터리 선택 닫기',
    nameLabel: '워크스페이스 이름',
    namePlaceholder: '예: API 재설계',
    chooseDirectory: '기본 디렉터리 선택',
    mainDirectory: '기본 디렉터리',
    noDirectory: '디렉터리를 선택하세요',
    creating: '만드는 중…',
    useFolder: '이 폴더 사용',
    create: '워크스페이스 만들기',
    recovery: {
      title: '워크스페이스 폴더를 찾을 수 없습니다',
      detail:
        '<strong>{{name}}</strong>의 폴더를 더 이상 사용할 수 없습니다. 계속하려면 새 폴더를 선택하거나 이 워크스페이스를 제거하세요.',
      delete: '워크스페이스 삭제',
      choose: '새 폴더 선택',
    },
  },
  permissionGuide: {
    windowTitle: 'Quillfen 권한 설정',
    title: 'Quillfen Service를 추가하세요',
    permission: '전체 디스크 접근 권한',
    dragInstruction: '아래 카드를 오른쪽에 있는 설정의 앱 목록으로 끌어다 놓으세요.',
    dragHint: '잡고 끌어서 놓기',
    dropHere: '여기',
    toggleInstruction: '목록에 추가되면 토글을 켜세요.',
    reopenSettings: '설정 다시 열기',
    done: '설정 완료',
  },
}
