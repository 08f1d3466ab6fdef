const HOUR_MS = 3_600_000;

export const hoursBefore = (now: Date, hours: number): string =>
  new Date(now.getTime() - hours * HOUR_MS).toISOString();

/** Whoever closes the alert of a failure that lasts on is told again a week later. */
export const REMINDED_AFTER_DAYS = 7;

/** A stored message within a sentence that goes on after it. */
export const asClause = (message: string | null): string =>
  message?.replace(/\.$/, '') || 'ayrıntı günlük dosyasında';
