/*
 * Supplies the Korean wording for two guided tours, one of the product and one of its browser,
 * plus the buttons of the tour card and a shared set of gesture names. The module is one constant
 * object of strings and runs no logic of its own. The strings use i18next syntax: {{name}} is
 * replaced by a value at lookup, and $t(path) by another entry of the same language. Those $t
 * paths reach into the settings texts, so a settings label quoted in a tour step follows the
 * settings screen instead of being typed a second time.
 */
import type { Catalog } from '../catalog'

/**
 * $t(settings.title) > $t(settings.tabs.application) comes out as "설정 > 앱", and stopEverything
 * appends the label of the terminate row to that path. Renaming one of those settings keys means
 * editing these strings too. Placeholders are matched by name, not position, which lets progress
 * put the total first as Korean needs: total 5 and current 2 give "5단계 중 2단계". Steps reuse key
 * names from terms (click, doubleClick, rightClick, hover, turnOn) for a bare description, while
 * rows with a label of their own hold a term and detail pair. Keep placeholder names and the
 * hyphenated path segments untranslated.
 */
export const guide: Catalog<'ko'>['guide'] = {
  card: {
    progress: '{{total}}단계 중 {{current}}단계',
    skip: '건너뛰기',
    startTour: '둘러보기 시작',
    getStarted: '시작하기',
  },
  terms: {
    click: '클릭',
    doubleClick: '두 번 클릭',
    rightClick: '오른쪽 클릭',
    hover: '포인터 올리기',
    turnOn: '켜기',
  },
  product: {
    welcome: {
      title: 'Quillfen에 오신 것을 환영합니다',
      body: '이 Mac이나 직접 관리하는 서버에서 터미널과 코딩 에이전트를 실행하세요. 무엇이 어디에 있는지 짧은 둘러보기로 알려 드립니다.',
    },
    server: {
      title: '원격 서버 추가하기',
      body: 'Quillfen은 이 Mac에서 시작합니다. 이 메뉴에서 머신을 전환하고, 서버 추가를 선택해 SSH로 서버를 연결하세요.',
    },
    workspace: {
      title: '워크스페이스 만들기',
      body: '워크스페이스는 작업하는 폴더입니다. 프로젝트의 터미널과 에이전트를 한곳에 모아 둡니다. 여기에서 추가하거나 {{shortcut}} 키를 누르세요.',
    },
    agents: {
      title: '에이전트 지켜보기',
      body: '시작한 에이전트는 워크스페이스 아래에 실시간 상태와 함께 표시됩니다. 워크스페이스나 에이전트에 포인터를 올리면 브랜치, 마지막 프롬프트, 최근 응답을 볼 수 있습니다.',
      working: {
        term: '작업 중',
        detail: '에이전트가 실행되고 있습니다',
      },
      completed: {
        term: '완료됨',
        detail: '작업이 끝났고 아직 읽지 않았습니다',
      },
      needsAttention: {
        term: '확인 필요',
        detail: '답변을 기다리고 있습니다',
      },
      idle: {
        term: '대기 중',
        detail: '다음 작업을 시작할 수 있습니다',
      },
    },
    keyboard: {
      title: '키보드로 이동하기',
      body: '마우스 없이 에이전트, 페인, 탭, 서버 사이를 이동하세요.',
      showNumbers: '누르고 있으면 에이전트 번호 표시',
      goToAgent: '에이전트로 이동',
      movePanes: '페인 사이 이동',
      goToTab: '탭으로 이동',
      switchTab: '이전 또는 다음 탭',
      switchServer: '이전 또는 다음 서버',
    },
    search: {
      title: '모두 검색하기',
      body: '{{chord}} 키를 두 번 누르거나 {{shortcut}} 키를 눌러 열린 세션, 에이전트 히스토리, 파일, 명령, 설정을 찾으세요. 기호로 시작하면 한 종류만 검색합니다.',
      prefixes: {
        command: '명령과 설정',
        session: '열린 세션',
        history: '에이전트 히스토리',
        file: '파일',
      },
    },
    newTab: {
      title: '+로 탭 열기',
      body: '워크스페이스가 열리면 탭 막대 끝에 +가 나타납니다.',
      click: '터미널을 바로 엽니다',
      rightClick: '터미널, Codex, Claude Code, 브라우저 중에서 선택',
    },
    files: {
      title: '파일',
      body: '오른쪽 사이드바는 현재 워크스페이스를 따라갑니다. 파일에서는 터미널을 떠나지 않고 워크스페이스의 폴더를 탐색합니다.',
      click: '탭에서 파일 미리보기',
      doubleClick: '파일을 계속 열어 두기',
      rightClick: '만들기, 이름 변경, 복사, 삭제',
    },
    changes: {
      title: '변경 사항',
      body: '워크스페이스의 Git 리포지토리에서 나와 에이전트가 변경한 내용을 파일별로 확인하세요.',
      clickFile: {
        term: '파일 클릭',
        detail: '파일의 Diff 열기',
      },
      gitGraph: {
        term: 'Git Graph',
        detail: '위쪽 도구 막대에 있는 커밋 히스토리',
      },
    },
    history: {
      title: '히스토리',
      body: '탭을 닫아도 에이전트 대화가 여기에 남아 있어 나중에 이어 할 수 있습니다.',
      click: '대화 이어 하기',
      hover: '마지막 프롬프트와 응답 보기',
      scope: {
        term: '범위',
        detail: '워크스페이스, 리포지토리 또는 워크트리',
      },
    },
    split: {
      title: '페인 분할하기',
      body: '한 탭에 여러 터미널을 나란히 표시하세요. 터미널이 열려 있으면 이 버튼을 사용할 수 있습니다.',
      right: '오른쪽으로 분할',
      down: '아래로 분할',
    },
    quillfenMcp: {
      title: '에이전트에게 Quillfen 맡기기',
      body: 'Quillfen 스킬이 있으면 에이전트가 브라우저를 제어하고, 탭과 페인을 열고, 알림을 보내고, 워크플로우를 실행할 수 있습니다. 여기에 있는 Quillfen 스킬에서 설치한 다음 에이전트를 열어 사용해 보세요.',
      example: 'Quillfen에서 https://example.com 열어 줘',
    },
    sessions: {
      title: '세션은 계속 실행됩니다',
      body: '앱을 종료해도 터미널과 에이전트는 백그라운드에서 계속 실행됩니다. 단, Mac을 다시 시작하면 종료됩니다.',
      note: '$t(settings.title) > $t(settings.tabs.application)에서 이 가이드를 다시 볼 수 있습니다.',
      stopEverything: {
        term: '모두 종료',
        detail:
          '$t(settings.title) > $t(settings.tabs.application) > $t(settings.rows.application.terminate.label)',
      },
    },
  },
  browser: {
    intro: {
      title: 'Quillfen 브라우저',
      body: '터미널 옆에서 쓰는 진짜 브라우저입니다. 나와 에이전트가 같은 로그인으로 같은 탭을 봅니다.',
      serverPages: {
        term: '서버 페이지',
        detail: '라우트를 통해 원격 localhost를 여기에서 엽니다',
      },
    },
    agent: {
      title: '에이전트에게 브라우저 맡기기',
      body: 'Claude Code와 Codex 같은 에이전트는 Quillfen MCP를 통해 이 탭을 제어할 수 있습니다. 지금 보고 있는 페이지에서 이동하고, 클릭하고, 입력하고, 양식을 채우고, 파일을 업로드합니다.',
      note: '브라우저 제어는 계속 개선되며, 업데이트할 때마다 에이전트가 할 수 있는 일이 늘어납니다.',
      setUp: {
        term: '설정하기',
        detail: '에이전트 관리에서 Quillfen 스킬을 설치한 다음 여기에서 에이전트를 연결합니다',
      },
      stepIn: {
        term: '직접 조작',
        detail: '페이지를 직접 사용하면 에이전트가 일시 정지합니다',
      },
      handBack: {
        term: '에이전트에게 다시 맡기기',
        detail: '같은 버튼에서 제어권을 돌려줍니다',
      },
    },
    comment: {
      title: '페이지에 코멘트 남기기',
      body: '에이전트가 연결되면 여기에 펜 버튼이 나타납니다. 변경할 부분을 표시하고 에이전트에게 바로 보내세요.',
      components: {
        term: '구성 요소',
        detail: '클릭하거나 드래그해 선택합니다',
      },
      area: {
        term: '영역',
        detail: '드래그해 페이지의 일부를 캡처합니다',
      },
    },
    profile: {
      title: '프로필마다 로그인 따로 쓰기',
      body: '프로필마다 로그인과 사이트 데이터가 따로 있어 계정이 섞이지 않습니다. 탭의 프로필은 이 아바타에서 전환하세요.',
      note: '$t(settings.title) > $t(settings.tabs.browser)에서 프로필을 추가하고 저장된 암호를 가져오세요.',
    },
    network: {
      title: '서버의 네트워크로 탐색하기',
      body: '서버에 연결되어 있나요? 프로필의 페이지를 SSH로 그 머신을 거쳐 불러올 수 있습니다. 그곳에서 직접 탐색하는 것처럼 내부 사이트와 그 네트워크에서만 볼 수 있는 페이지가 바로 여기에서 열립니다.',
      turnOn:
        '$t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-network.label)',
      note: '이런 탭이 열려 있는 동안에는 그 머신의 전체 네트워크에 접근할 수 있습니다.',
      whenActive: {
        term: '사용 중일 때',
        detail: '머신 이름이 있는 "경유" 칩이 여기에 표시됩니다',
      },
      ifItDrops: {
        term: '연결이 끊기면',
        detail: '내 연결을 대신 사용하지 않으며, 페이지가 열리지 않습니다',
      },
    },
    continuation: {
      title: '다른 컴퓨터에서 로그인 이어쓰기',
      body: 'Mac에서 한 번 로그인하면, 그 Mac에 연결된 다른 컴퓨터에서도 다시 로그인하지 않고 그 로그인을 계속 사용할 수 있습니다.',
      turnOn:
        '해당 Mac에서: $t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-continuation.label)',
      note: 'Mac에 암호화된 사본이 키체인으로 보호되어 보관되며, SSH로 그 Mac에 연결하는 모든 컴퓨터가 사용할 수 있습니다. Linux 서버처럼 키체인이 없는 머신에서는 사용할 수 없습니다.',
      switching: {
        term: '전환',
        detail: '한 번에 한 대의 컴퓨터만 사용합니다. 클릭하면 로그인을 넘겨받습니다',
      },
      turnOff: {
        term: '끄기',
        detail: 'Mac에 보관된 사본을 삭제합니다',
      },
    },
  },
}
