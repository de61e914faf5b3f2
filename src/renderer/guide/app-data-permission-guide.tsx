import { ArrowRight } from 'lucide-react'
import type { DragEvent } from 'react'
import { useTranslator } from '../kit/localization/use-translator'
import { ProductMark } from '../kit/look/product-mark'
import './app-data-permission-guide.css'

/** Tells a Mac's user, beside the system's settings, how to let the service read all files. */
export function AppDataPermissionGuide() {
  const { t } = useTranslator()

  return (
    <main className="permission-guide">
      <header>
        <h1>{t('shell.permissionGuide.title')}</h1>
        <small>{t('shell.permissionGuide.permission')}</small>
      </header>
      <p>{t('shell.permissionGuide.dragInstruction')}</p>
      <div className="permission-drag">
        {/* biome-ignore lint/a11y/noStaticElementInteractions: only a pointer can drag */}
        <div className="permission-card" draggable onDragStart={dragService}>
          <ProductMark size={32} />
          <span>
            <strong>Quillfen Service</strong>
            <small>{t('shell.permissionGuide.dragHint')}</small>
          </span>
          <i className="permission-switch" />
        </div>
        <span className="permission-arrow">
          {t('shell.permissionGuide.dropHere')}
          <ArrowRight />
        </span>
      </div>
      <p className="permission-step">
        <b>2</b>
        {t('shell.permissionGuide.toggleInstruction')}
      </p>
      <footer>
        <button type="button" className="button" onClick={reopenSettings}>
          {t('shell.permissionGuide.reopenSettings')}
        </button>
        <button type="button" className="button" onClick={() => quilfen.finishLocalAppDataAccessGuide(false)}>
          {t('common.actions.later')}
        </button>
        <button
          type="button"
          className="primary-button"
          onClick={() => quilfen.finishLocalAppDataAccessGuide(true)}
        >
          {t('shell.permissionGuide.done')}
        </button>
      </footer>
    </main>
  )
}

/** The core shows the real service, which no page can carry into another program. */
function dragService(drag: DragEvent): void {
  drag.preventDefault()
  quilfen.startLocalAppDataAccessDrag()
}

/** The user sees whether they open, and can press again. */
function reopenSettings(): void {
  quilfen.reopenLocalAppDataAccessSettings().catch(() => {})
}
