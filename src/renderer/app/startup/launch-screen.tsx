/*
 * Draws the launch screen with the product's name, a tagline and a progress bar. It holds no
 * state: `isLeaving` merely adds a class for the style sheet, and whoever renders the component
 * has to remove it after the fade.
 */
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { ProductMark } from '../../kit/look/product-mark'
import './launch-screen.css'

export function LaunchScreen({ isLeaving }: { isLeaving: boolean }) {
  const { t } = useTranslator()

  // The progress bar carries no value, because how far the start has come is not known here.
  return (
    <section
      className={classNames('launch-screen', { 'is-leaving': isLeaving })}
      aria-label={t('shell.launch.starting')}
    >
      <div className="launch-drag-region" />
      <i className="launch-glow" />
      <i className="launch-glow" />
      <div className="launch-logo">
        <ProductMark size={32} />
      </div>
      <p className="launch-eyebrow">QUILLFEN</p>
      <h1>Quillfen Terminal</h1>
      <p className="launch-tagline">
        {t('shell.launch.taglineFirst')}
        <br />
        {t('shell.launch.taglineSecond')}
      </p>
      <div className="launch-status" role="status">
        <div className="progress-bar" role="progressbar" aria-label={t('shell.launch.preparing')} />
        {t('shell.launch.preparing')}
      </div>
    </section>
  )
}
