/*
 * Remembers which alarms are on the desktop and of which category, so that a whole category can be
 * closed at once.
 */
import type { AlarmCategory } from '../../domain/alarms/alarm'
import type { Notice } from '../../shell/notices/notice'

/** The alarms that the desktop still shows. */
export class ActiveAlarmRegistry {
  private readonly categories = new Map<Notice, AlarmCategory>()

  track(alarm: Notice, category: AlarmCategory): void {
    this.categories.set(alarm, category)
    alarm.closed(() => this.categories.delete(alarm))
  }

  dismiss(dismissed: AlarmCategory): void {
    for (const [alarm, category] of this.categories) {
      if (category !== dismissed) continue
      // Forgotten before it is closed; a Map allows deleting the current entry during the loop.
      this.categories.delete(alarm)
      alarm.close()
    }
  }
}
