export interface QuietHours {
  enabled: boolean;
  /** "18:00", by the clock of the computer; a start later than the end spans midnight. */
  start: string;
  end: string;
}

export const QUIET_HOURS_DEFAULT: QuietHours = { enabled: false, start: '18:00', end: '08:00' };

/** Whether the time of day ("23:30") lies in the quiet hours. */
export function isQuietAt({ enabled, start, end }: QuietHours, time: string): boolean {
  if (!enabled) return false;
  return start <= end ? time >= start && time < end : time >= start || time < end;
}
