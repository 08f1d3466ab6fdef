/*
 * Gives each closing status its display tone; the `Record` type demands an entry for every status.
 */
import type { Tone } from '#kit/page/tones.ts';
import type { ClosingStatus } from '#shared/kapanis/closing-checklist.ts';

export const KAPANIS_STATUS_TONE: Readonly<Record<ClosingStatus, Tone>> = {
  yapilmis: 'success',
  yapilmamis: 'warning',
  belirlenemedi: 'neutral',
  uygulanmaz: 'neutral',
};
