/*
 * Offers two preferences about links: whether file links open in the app or in the default one,
 * and whether localhost links of a remote machine are routed. Both values and change handlers come
 * from usePreference, so nothing is kept here.
 */
import { useTranslator } from '../../../kit/localization/use-translator'
import { usePreference } from '../edit-preferences'
import { ChoiceField } from '../rows/setting-fields'
import { SwitchRow } from '../rows/setting-rows'

export function PathSettings() {
  const { t } = useTranslator()

  return (
    <>
      <ChoiceField
        id="paths.file-links"
        options={[
          { value: 'quillfen', label: t('settings.paths.openInQuillfen') },
          { value: 'default-app', label: t('settings.paths.openInDefaultApp') },
        ]}
        hint={t('settings.paths.fileLinksHint')}
        {...usePreference('fileLinkAction')}
      />
      <SwitchRow
        id="paths.localhost-routing"
        description={t('settings.paths.localhostHint')}
        {...usePreference('routeRemoteLocalhostLinks')}
      />
    </>
  )
}
