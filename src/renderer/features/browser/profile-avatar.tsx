import { type BrowserProfile, browserProfileInitial } from '../../../domain/browser/browser-profiles'
import './profile-avatar.css'

/** Stands for a profile, by its colour and its first letter. */
export function ProfileAvatar({ profile }: { profile: BrowserProfile }) {
  return (
    <span className="browser-profile-avatar" style={{ '--browser-profile-color': profile.color }}>
      {browserProfileInitial(profile)}
    </span>
  )
}
