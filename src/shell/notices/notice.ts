import type { On } from '../subscription'

export interface NoticeContent {
  title: string
  subtitle?: string
  body: string
  /** What a click does, for desktops that name it. */
  clickLabel: string
}

export interface Notice {
  clicked: On
  closed: On
  close(): void
}

export interface NoticeSender {
  name: string
  iconPath: string
}
