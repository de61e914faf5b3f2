/*
 * Carries the Korean text of the settings screen, from tab names down to confirmation prompts and
 * validation errors. The text is split in two layers: tabs and rows give the short names of
 * sections and individual settings, while later blocks such as browser, transcribe or alarms hold
 * the descriptions, states and questions that go with them. The first layer is also read from
 * outside, since the tour and language picker texts embed title, tabs and some row labels by path.
 * Rewording a label there changes those sentences as well, and renaming its key breaks their
 * lookup.
 */
import type { Catalog } from '../catalog'

/**
 * The groups in rows use the same keys as tabs, so a new tab needs its row group under the same
 * name. Keywords are comma-separated synonyms that the label lacks, such as 글꼴 and 폰트 for 서체. Keys
 * ending in _other are i18next plural forms; Korean has just that one category, so a count of 1
 * uses it too: count 12 and cache "3 MB" give "이 컴퓨터에 쿠키 12개 · 캐시 3 MB". Keep the kbd and code
 * tags paired around their text. In rollbackFailed a mere space follows {{error}}, so that value
 * must bring its own closing punctuation.
 */
export const settings: Catalog<'ko'>['settings'] = {
  title: '설정',
  sectionsLabel: '설정 섹션',
  tabs: {
    appearance: '모양',
    customization: '사용자화',
    terminal: '터미널',
    browser: '브라우저',
    transcribe: '받아쓰기',
    paths: '경로',
    alarms: '알람',
    shortcuts: '단축키',
    connections: '연결',
    application: '앱',
  },
  rows: {
    appearance: {
      language: {
        label: '언어',
        keywords: '로캘, 번역, 인터페이스 언어, 표시 언어',
      },
      'color-theme': {
        label: '색상 테마',
        keywords: '테마, 다크 모드, 라이트 모드, 모양',
      },
      'app-scale': {
        label: '앱 배율',
        keywords: '확대/축소, 화면 배율, 크게, 작게',
      },
      'interface-font': {
        label: '인터페이스 서체',
        keywords: 'UI 서체, 글꼴, 폰트',
      },
      'interface-size': {
        label: '인터페이스 글자 크기',
        keywords: 'UI 글자 크기, 텍스트 크기',
      },
      'editor-font': {
        label: '편집기 서체',
        keywords: '코드 서체, 고정폭, 글꼴, 폰트',
      },
      'editor-size': {
        label: '편집기 글자 크기',
        keywords: '코드 글자 크기, 텍스트 크기',
      },
      'editor-line-height': {
        label: '줄 간격',
        keywords: '편집기 줄 간격, 줄 높이, 행간',
      },
    },
    customization: {
      'quota-indicator': {
        label: '상태 막대에 에이전트 사용량 표시',
        keywords: '상태 막대, 할당량, 사용 한도, 사용량 표시기',
      },
      'quota-agent': {
        label: '에이전트',
        keywords: '상태 막대 에이전트, 할당량 에이전트',
      },
      'quota-periods': {
        label: '한도',
        keywords: '5시간, 주간 한도, 할당량 기간, 모델 한도, 모델 주간 한도',
      },
      'quota-value': {
        label: '표시할 값',
        keywords: '사용, 남음, 할당량 표시',
      },
      agents: {
        label: '에이전트 실행·이어 하기',
        description: '설치된 에이전트의 실행 명령, + 메뉴, Quick Ask, 이어 하기',
        keywords: '에이전트, 이어 하기, 실행 명령, 퀵 애스크, quick ask, 새 탭, resume, claude, codex, pi',
      },
    },
    terminal: {
      'default-shell': {
        label: '기본 셸',
        keywords: '셸 경로, 터미널 셸',
      },
      scrollback: {
        label: '스크롤백 줄 수',
        keywords: '스크롤 버퍼, 히스토리 버퍼, 버퍼 크기',
      },
      font: {
        label: '터미널 서체',
        keywords: '고정폭, 글꼴, 폰트',
      },
      'font-size': {
        label: '글자 크기',
        keywords: '터미널 글자 크기, 텍스트 크기',
      },
      'line-height': {
        label: '줄 간격',
        keywords: '터미널 줄 간격, 줄 높이, 행간',
      },
      cursor: {
        label: '커서',
        keywords: '커서 모양, 캐럿, 블록, 막대, 밑줄',
      },
      'scroll-speed': {
        label: '스크롤 속도',
        keywords: '마우스 휠, 트랙패드, 스크롤링',
      },
      'retain-sessions': {
        label: '마지막 클라이언트의 연결이 끊겨도 세션 유지',
        keywords: '세션 유지, 유지되는 세션, 백그라운드 세션',
      },
    },
    browser: {
      'agent-links': {
        label: '에이전트의 링크 열기',
        keywords: '링크 여는 위치, 기본 브라우저, 외부 브라우저',
      },
      homepage: {
        label: '홈페이지',
        keywords: '시작 페이지, 새 탭 페이지',
      },
      profiles: {
        label: '프로필',
        keywords: '브라우저 프로필, 계정, 쿠키, 사이트 데이터',
      },
      'profile-network': {
        label: '머신의 네트워크 사용',
        keywords: '프록시, 원격 네트워크, 내부 사이트, 인트라넷',
      },
      'profile-continuation': {
        label: '다른 컴퓨터에서 로그인 이어쓰기',
        keywords: '로그인, 로그인 공유, 로그인 동기화',
      },
      passwords: {
        label: '암호',
        keywords: '저장된 암호, 비밀번호, 로그인, 자격 증명, Chrome에서 가져오기',
      },
      passkeys: {
        label: '패스키',
        keywords: '보안 키',
      },
      history: {
        label: '방문 기록',
        keywords: '브라우저 기록, 기록 지우기, 방문한 페이지, 히스토리, 브라우저 히스토리',
      },
      'clear-data': {
        label: '모든 브라우저 데이터',
        keywords: '브라우저 데이터 지우기, 캐시, 쿠키, 사이트 저장소, 브라우저 초기화',
      },
    },
    transcribe: {
      model: {
        label: 'Whisper Small Multilingual',
        keywords: '받아쓰기 모델, 음성 인식, 음성 모델, 모델 다운로드',
      },
      language: {
        label: '기본 언어',
        keywords: '받아쓰기 언어, 음성 언어',
      },
      vocabulary: {
        label: '사용자 어휘',
        keywords: '사전, 이름, 용어, 단어',
      },
      microphone: {
        label: '마이크',
        keywords: '입력 기기, 오디오 입력',
      },
      shortcut: {
        label: '음성 입력 단축키',
        keywords: '받아쓰기, 음성, 녹음, 받아쓰기 단축키',
      },
    },
    paths: {
      'file-links': {
        label: '파일 링크',
        keywords: '파일 열기, 기본 앱, 파일 링크 동작',
      },
      'localhost-routing': {
        label: '원격 서버를 통해 localhost URL 열기',
        keywords: '포트 포워딩, 터널, 루프백',
      },
    },
    alarms: {
      'task-done': {
        label: '작업 완료',
        keywords: '터미널 작업 완료, 명령 완료, 작업 알람',
      },
      'agent-done': {
        label: '에이전트 완료',
        keywords: '에이전트 작업 완료, 에이전트 종료',
      },
      'agent-attention': {
        label: '에이전트 확인 필요 및 경고',
        keywords: '입력 필요, 권한 요청, 에이전트 실패',
      },
      'quillfen-notifications': {
        label: 'Quillfen 알림',
        keywords: '워크플로우 알림',
      },
      delivery: {
        label: '전달 방식',
        keywords: '알림 전달, 앱 사용 중, 백그라운드에서만',
      },
      sound: {
        label: '소리',
        keywords: '알림음, 경고음, 알림 소리, 음소거',
      },
      test: {
        label: '테스트 알람 보내기',
        keywords: '알림 테스트, 알림 권한',
      },
    },
    shortcuts: {
      keybindings: {
        label: '키보드 단축키',
        keywords: '단축키, 키 바인딩, 핫키',
      },
    },
    connections: {
      'device-access': {
        label: '최근 기기 접근',
        keywords: '연결 시도, 기기, 연결된 클라이언트',
      },
      'saved-servers': {
        label: '저장된 서버',
        keywords: '서버, 머신, 원격 호스트',
      },
      'apple-sync': {
        label: 'Apple 프로필 동기화',
        keywords: '서버 동기화, 아이클라우드',
      },
    },
    application: {
      'usage-data': {
        label: '가명 처리된 사용 데이터',
        keywords: '텔레메트리, 분석, 개인정보 보호, 추적',
      },
      'file-access': {
        label: 'macOS 파일 접근',
        keywords: '전체 디스크 접근 권한, 파일 권한, 개인정보 보호',
      },
      'file-cache': {
        label: '열었던 원격 파일 캐시',
        keywords: '캐시 지우기, 임시 파일',
      },
      updates: {
        label: '앱 업데이트',
        keywords: '업데이트 확인, 업그레이드, 버전',
      },
      'product-guide': {
        label: '제품 가이드',
        keywords: '튜토리얼, 둘러보기, 시작 안내, 도움말',
      },
      'browser-guide': {
        label: '브라우저 가이드',
        keywords: '브라우저 둘러보기, 브라우저 튜토리얼',
      },
      terminate: {
        label: '로컬 백엔드 중단 및 종료',
        keywords: '앱 종료, 서비스 중단, 끄기, 세션 종료',
      },
    },
  },
  description: {
    connected: '앱 환경설정은 모든 머신에 적용됩니다. 터미널 설정은 연결된 서비스에 적용됩니다.',
    disconnected: '연결된 머신이 없어도 앱 환경설정은 계속 사용할 수 있습니다.',
  },
  units: {
    pixels: '{{value}} px',
  },
  appearance: {
    colorThemes: {
      system: '시스템 설정 사용',
      light: '라이트',
      dark: '다크',
    },
  },
  terminal: {
    loading: '터미널 설정 불러오는 중…',
    connectToEdit: '터미널 설정을 편집하려면 머신에 연결하세요.',
    defaultOption: '{{value}} (기본값)',
    originalOption: '{{value}} (기존 값)',
    cursorStyles: {
      block: '블록',
      bar: '막대',
      underline: '밑줄',
    },
  },
  browser: {
    setupIntro:
      '브라우저를 설정하세요. 아래에서 홈페이지를 선택하고 저장된 암호를 가져온 다음, 저장하고 탐색을 시작하세요.',
    setupIntroWithoutImport:
      '브라우저를 설정하세요. 아래에서 홈페이지를 선택한 다음, 저장하고 탐색을 시작하세요.',
    homepagePlaceholder: 'about:blank 또는 https://example.com',
    homepageHint:
      '+ 메뉴에서 여는 일반 브라우저에만 사용됩니다. 라우트, 리뷰 세션, 웹사이트 팝업은 요청한 주소를 그대로 엽니다.',
    historyDescription:
      '모든 프로필이 Quillfen 브라우저에서 방문한 페이지입니다. 브라우저 페인은 마지막 주소만 복원합니다.',
    clearHistory: '방문 기록 지우기',
    historyList: '브라우저 방문 기록',
    noHistory: '아직 방문 기록이 없습니다.',
    clearDataDescription:
      '이 컴퓨터에 있는 모든 프로필의 캐시, 쿠키, 사이트 저장소와 Quillfen 방문 기록을 지웁니다.',
    clearAll: '모두 지우기…',
    confirmClearHistory: '방문 기록을 지우시겠습니까?',
    confirmClearAll:
      '{{machine}}의 모든 브라우저 데이터를 지우시겠습니까? 이 컴퓨터의 모든 프로필이 웹사이트에서 로그아웃되고 방문 기록이 지워집니다.',
    securityTitle: '기본 보안 설정',
    securityDescription:
      '원격 페이지는 앱 런타임에 접근할 수 없는 샌드박스에서 실행됩니다. 웹사이트의 권한 요청은 거부되고, 새 윈도우는 Quillfen 브라우저 탭으로 열립니다.',
    profiles: {
      sectionLabel: '브라우저 프로필',
      description:
        '프로필마다 로그인, 쿠키, 사이트 저장소를 따로 보관합니다. 탭의 프로필은 브라우저 도구 막대의 아바타에서 전환하세요. {{machine}}의 프로필은 그 머신에 속하며, 그 머신에 연결된 모든 컴퓨터에 표시됩니다.',
      descriptionDisconnected:
        '프로필마다 로그인, 쿠키, 사이트 저장소를 따로 보관합니다. 탭의 프로필은 브라우저 도구 막대의 아바타에서 전환하세요. 프로필은 머신에 속하며, 그 머신에 연결된 모든 컴퓨터에 표시됩니다.',
      add: '프로필 추가',
      connectToManage: '브라우저 프로필을 관리하려면 머신에 연결하세요.',
      changeColor: '색상 변경',
      changeColorOf: '{{name}} 색상 변경',
      profileLabel: '{{name}} 프로필',
      nameOf: '{{name}}의 이름',
      siteData_other: '이 컴퓨터에 쿠키 {{count}}개 · 캐시 {{cache}}',
      readingSiteData: '사이트 데이터 읽는 중…',
      clearData: '데이터 지우기',
      deleteProfile: '프로필 삭제',
      deleteNamed: '{{name}} 삭제',
      networkDescription:
        '다른 컴퓨터에서는 내부 사이트를 포함한 모든 페이지를 {{machine}}의 네트워크를 통해 불러옵니다. 이런 탭이 열려 있는 동안에는 그 머신의 전체 네트워크에 접근할 수 있습니다.',
      continuationDescription:
        '다른 컴퓨터에서 {{machine}}의 로그인을 이어 씁니다. 한 번에 한 대의 컴퓨터만 사용할 수 있습니다.',
      turnOnAtMachine: '{{machine}}에서 직접 켜세요.',
      continuationNoKeychain:
        '이 머신에는 지원되는 키체인이 없어 다른 컴퓨터에서 로그인을 이어 쓸 수 없습니다.',
      continuationKeychainUnavailable:
        '키체인을 사용할 수 없어 다른 컴퓨터에서 로그인을 이어 쓸 수 없습니다. ({{detail}})',
      continuationKeychainStoreFailed: '키체인에 브라우저 로그인 키를 저장할 수 없습니다. ({{detail}})',
      confirmContinuationOn:
        '다른 컴퓨터에서 {{name}} 로그인을 이어 쓸 수 있게 하시겠습니까?\n\n{{machine}}에 이 프로필의 쿠키와 사이트 저장소의 암호화된 사본이 키체인으로 보호되어 보관됩니다. 그러면 SSH로 {{machine}}에 연결하는 모든 컴퓨터가 한 번에 한 대씩 이 로그인을 사용할 수 있습니다. SSH 접근을 직접 관리하는 머신에서만 켜세요.',
      confirmContinuationOff:
        '다른 컴퓨터에서 {{name}} 로그인 이어쓰기를 끄시겠습니까? {{machine}}에 보관된 사본이 삭제되고, 다른 컴퓨터는 이 프로필에서 원래 쓰던 로그인으로 돌아갑니다.',
      confirmClearData:
        '이 컴퓨터에서 {{name}} 프로필의 쿠키, 사이트 데이터, 캐시를 지우시겠습니까? 이 프로필로 로그인한 웹사이트에서 로그아웃됩니다.',
      confirmDelete:
        '{{name}} 프로필을 삭제하시겠습니까? 열려 있는 탭은 기본 프로필로 이동하고, 이 컴퓨터에 있는 로그인과 사이트 데이터는 제거됩니다.',
      defaultName: '프로필 {{index}}',
    },
    credentials: {
      passwordsLabel: '저장된 암호',
      passwordsDescription:
        '저장된 암호를 바로 가져올 Chrome 프로필을 선택하세요. 암호는 이 Mac에 암호화된 상태로 보관됩니다.',
      importFromChrome: 'Chrome에서 가져오기…',
      pleaseWait: '잠시 기다려 주세요…',
      imported_other: '로그인 {{count}}개를 가져왔습니다.',
      noneInChromeProfile: '이 Chrome 프로필에는 저장된 암호가 없습니다.',
      hint: '로그인 입력란 아래에서 저장된 계정을 선택하세요. 로그인하면 Quillfen에서 암호를 저장하거나 업데이트할지 묻습니다. 가져온 암호는 Chrome과 동기화되지 않습니다.',
      hintWithoutImport:
        '로그인 입력란 아래에서 저장된 계정을 선택하세요. 로그인하면 Quillfen에서 암호를 저장하거나 업데이트할지 묻습니다.',
      savedLogins: '저장된 로그인',
      noPasswords: '아직 저장된 암호가 없습니다.',
      noUsername: '사용자 이름이 없는 계정',
      deleteLogin: '{{origin}}의 {{username}} 로그인 삭제',
      neverSaveSites: '암호를 저장하지 않는 사이트',
      savingOff: '암호 저장이 꺼져 있음',
      allowSaving: '저장 허용',
      passkeyImportNote: 'Chrome 암호를 가져와도 패스키는 옮겨지지 않습니다.',
      passkeyStatus: {
        checking: '시스템 패스키 지원 확인 중…',
        unsupported: '이 플랫폼에서는 시스템 패스키를 지원하지 않습니다.',
        entitlementRequired:
          '이 빌드에는 Apple의 브라우저 패스키 승인과 서명된 프로비저닝 프로필이 필요합니다.',
        permissionRequired: '패스키로 처음 로그인할 때 macOS에서 브라우저 패스키 접근 권한을 요청합니다.',
        denied:
          '패스키 접근이 거부되었습니다. macOS 설정 → 개인정보 보호 및 보안 → 웹 브라우저용 패스키 접근에서 Quillfen을 허용하세요.',
        ready: '시스템 패스키를 사용할 수 있습니다. 개인 키는 자격 증명 제공자가 보관합니다.',
        failed: '시스템 패스키 구성 요소를 불러올 수 없습니다.',
      },
    },
  },
  transcribe: {
    modelDescription: '로컬 음성 인식 · q4 · 약 300MB',
    downloadModel: '모델 다운로드',
    downloadModelLabel: '받아쓰기 모델 다운로드',
    deleteModel: '모델 삭제',
    deleteModelLabel: '받아쓰기 모델 삭제',
    vocabularyPlaceholder: 'Quillfen, Codex, Claude Code, 프로젝트명, 사람 이름',
    vocabularyHint:
      '이름과 자주 쓰는 용어를 쉼표나 줄바꿈으로 구분해 입력하세요. Whisper에 문맥 어휘로 전달됩니다.',
    systemDefaultMicrophone: '시스템 기본값',
    unavailableMicrophone: '이전에 선택한 마이크(사용할 수 없음)',
    numberedMicrophone: '마이크 {{index}}',
    allowAndRefresh: '허용하고 새로 고침',
    microphonesAvailable_other: '마이크 입력 {{count}}개를 사용할 수 있습니다.',
    noMicrophone:
      '현재 사용할 수 있는 마이크가 없습니다. 입력 기기를 연결한 다음 접근을 허용하고 새로 고치세요.',
    shortcutDescription:
      '<kbd>⌘E</kbd>를 눌러 녹음하고, <kbd>Enter</kbd>를 눌러 받아쓴 내용을 삽입하세요. 취소하려면 <kbd>⌘E</kbd>/<kbd>Esc</kbd>를 누르세요. 5분 동안 사용하지 않으면 모델이 메모리에서 해제되고, 다음에 녹음할 때 자동으로 다시 불러옵니다.',
    modelStatus: {
      downloading: '다운로드 중 {{progress}}%',
      ready: '불러옴, 사용 가능',
      downloaded: '다운로드됨',
      notDownloaded: '다운로드되지 않음',
    },
    languages: {
      auto: '자동 감지',
      ko: '한국어',
      en: '영어',
      ja: '일본어',
      zh: '중국어',
      es: '스페인어',
      fr: '프랑스어',
      de: '독일어',
      pt: '포르투갈어',
    },
  },
  paths: {
    openInQuillfen: 'Quillfen에서 열기',
    openInDefaultApp: '기본 앱에서 열기',
    fileLinksHint: '이 Mac과 원격 머신의 파일 링크에 적용됩니다. 폴더는 사이드바의 파일에서 열립니다.',
    localhostHint:
      'localhost, 루프백, 와일드카드 수신 주소는 원격 서버를 통해 연결됩니다. 다른 웹 주소는 브라우저에서 바로 열립니다.',
  },
  alarms: {
    introTitle: '데스크톱 알람',
    introDescription: '알람을 클릭하면 알람이 발생한 워크스페이스, 탭, 페인이 열립니다.',
    taskDoneDescription: '터미널 작업이 끝나거나 셸이 종료되면 실행한 명령 또는 종료 코드와 함께 알립니다.',
    agentDoneDescription:
      '에이전트가 작업을 완료하거나 종료되면 알립니다. 에이전트 히스토리에 제목이 있으면 함께 표시합니다.',
    agentAttentionDescription: '에이전트에 입력이나 권한이 필요하거나 에이전트가 실패하면 알립니다.',
    quillfenNotificationsDescription:
      '워크플로우, 에이전트(quilfen_notify) 또는 quilfen notify 명령이 메시지를 보내면 알립니다. 같은 곳에서 30초 안에 이어서 온 메시지는 하나로 요약해 알리고, 똑같은 메시지는 알리지 않습니다.',
    soundDescription: 'Quillfen의 짧은 고유 알림음을 재생합니다.',
    openSettings: '시스템 설정 열기',
    sendingTest: '테스트 알람 보내는 중…',
    deliveryOptions: {
      backgroundOnly: '앱을 사용하지 않을 때만',
      always: '앱을 보고 있을 때도 항상',
    },
    permission: {
      granted: '알림이 허용되어 있습니다. Quillfen의 소리와 전달 설정을 테스트해 보세요.',
      denied: 'macOS 시스템 설정에서 알림이 차단되어 있습니다.',
      default: '아직 알림 권한을 요청하지 않았습니다.',
      notGranted: '알림 권한이 허용되지 않았습니다. macOS 시스템 설정에서 Quillfen Terminal을 허용하세요.',
    },
    test: {
      title: 'Quillfen 알람 테스트',
      subtitle: '데스크톱 알람이 작동합니다',
      body: '실제 터미널 알람과 에이전트 알람에도 이 소리와 전달 설정이 적용됩니다.',
    },
  },
  shortcuts: {
    instructions:
      '입력란을 클릭하고 단축키를 누르세요. 명령은 macOS 키 조합으로 바로 실행되며, 접두 키 모드는 없습니다.',
  },
  connections: {
    deviceAccessDescription: '서비스가 시작된 이후 확인된 각 기기의 최근 연결입니다.',
    unknownDevice: '알 수 없는 기기',
    unknownClient: '알 수 없는 클라이언트',
    unknownTime: '알 수 없는 시간',
    unknownId: '알 수 없음',
    connectedNow: '현재 연결됨',
    disconnected: '연결 끊김',
    rejected: '거부됨: {{reason}}',
    incompatibleClient: '호환되지 않는 클라이언트',
    deviceId: 'ID {{id}}',
    noAttempts: '아직 확인된 기기의 연결 시도가 없습니다.',
    savedServersDescription: '이 데스크톱 앱에서 연결할 수 있는 머신입니다.',
    serverSettings: '서버 설정',
    noServers: '저장된 원격 서버가 없습니다.',
    syncHelperMissing: '서명된 헬퍼가 설치되지 않음',
    checking: '확인 중…',
    syncing: '동기화 중…',
    syncNow: '지금 동기화',
  },
  application: {
    usageDataDescription:
      '임의의 설치 ID, Quillfen 버전, 운영체제, 프로세서 아키텍처, 앱을 사용한 시간과 업데이트한 시간만 미국의 PostHog와 공유합니다. 터미널, 서버, 파일, 브라우저의 내용은 수집하지 않습니다. 변경하면 즉시 적용됩니다.',
    usageDataToggle: '가명 처리된 사용 데이터 공유',
    fileAccessDescription:
      'Quillfen의 에이전트가 프로젝트 파일을 탐색하고 작업할 수 있도록 Quillfen Service를 전체 디스크 접근 권한에 추가하세요. 설정 안내는 언제든지 다시 실행할 수 있습니다.',
    setUpAccess: '접근 권한 설정…',
    fileCacheDescription:
      '로컬 앱에서 연 파일은 24시간 동안 다시 사용되며, 그 후 앱이 캐시에 접근할 때 제거됩니다.',
    clearCache: '캐시 지우기',
    fileCacheCleared: '열었던 원격 파일 캐시를 지웠습니다',
    updatesDescription: '서명된 릴리스 피드를 확인하고, 업데이트가 있으면 다운로드할지 선택합니다.',
    checking: '확인 중…',
    checkForUpdates: '업데이트 확인…',
    productGuideDescription: '서버, 워크스페이스, 에이전트, 페인을 다시 둘러봅니다.',
    showGuide: '가이드 보기',
    browserGuideDescription: 'Quillfen 브라우저에서 에이전트와 함께 할 수 있는 일을 알아봅니다.',
    terminateDescription:
      '모든 로컬 터미널 세션을 영구적으로 종료하고, 백그라운드 서비스를 중단한 다음 앱을 종료합니다.',
    confirmTerminate:
      '모든 로컬 터미널 세션을 종료하고 Quillfen 백그라운드 서비스를 중단한 다음 앱을 종료하시겠습니까? 실행 중인 프로세스는 영구적으로 종료됩니다.',
    terminating: '중단하는 중…',
    terminateAndQuit: '중단 및 종료…',
  },
  server: {
    addTitle: 'SSH 서버 추가',
    editTitle: 'SSH 서버 편집',
    discover: 'LAN에서 찾기',
    discovering: 'LAN에서 찾는 중…',
    name: '이름',
    host: '호스트',
    port: '포트',
    username: '사용자 이름',
    identityHeading: '1. 서버 확인',
    identityDescription: '연결하려는 서버가 맞는지 확인하세요.',
    verifiedHostKey: '확인된 호스트 키',
    scanHostKeys: '호스트 키 스캔',
    scanning: '스캔하는 중…',
    scanAgain: '다시 스캔',
    fingerprintHint:
      '가능하면 ED25519를 사용하세요. 저장하기 전에 서버에서 <code>{{command}}</code> 명령으로 지문을 확인하세요.',
    loginHeading: '2. 로그인',
    loginDescription: '서버를 확인한 후 위의 사용자를 인증할 방법을 선택하세요.',
    identityFile: 'ID 파일(이 Mac에서만)',
    proxyJump: 'ProxyJump(이 Mac에서만)',
    credential: '자격 증명',
    password: '암호',
    keepSavedCredential: '저장된 자격 증명을 유지하려면 비워 두세요',
    showPassword: '암호 보기',
    hidePassword: '암호 숨기기',
    privateKey: '개인 키 PEM',
    syncKeychain: 'iCloud 키체인으로 자격 증명 동기화',
    syncKeychainUnavailable: 'iCloud 키체인으로 자격 증명 동기화(서명된 헬퍼를 사용할 수 없음)',
    noHostKeys: '지원되는 호스트 키를 받지 못했습니다.',
    rollbackFailed: '{{error}} 자격 증명도 되돌리지 못했습니다: {{cleanupError}}',
    credentialKinds: {
      systemAgent: '시스템 SSH 에이전트 / 설정',
      deviceKey: '위의 ID 파일',
      keychainPassword: '키체인의 암호',
      keychainKey: '키체인의 개인 키',
    },
  },
  errors: {
    homepageInvalid: '브라우저 홈페이지는 유효한 웹 주소여야 합니다.',
    homepageScheme: '브라우저 홈페이지는 HTTP 또는 HTTPS를 사용해야 합니다.',
    homepageTooLong: '브라우저 홈페이지 주소가 너무 깁니다.',
  },
}
