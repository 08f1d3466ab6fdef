// What the reports on the legislation store share.
import { defined } from '#shared/money/defined.ts';
import type { WarningSection } from '#shared/rapor/document.ts';
import type { ReportParamSpec } from '#shared/rapor/params.ts';
import { formatDate } from '#shared/text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';

/**
 * The age in days that a text may reach before depoEskiMi calls it old.
 */
const DEPO_ESKIME_GUNU = defined(
  30,
  'Program yöntemi: vergi kanunları ayda birkaç kez değişir; bir aydan eski metin güncel sayılmaz.',
  '2026-01-01',
);
const DAY_MS = 24 * 60 * 60_000;

/**
 * Null gives false: with no access date there is nothing that could have aged. The comparison is
 * strict, so a text read exactly 30 days ago still passes and one a millisecond older does not.
 */
export const depoEskiMi = (sonErisim: string | null, now: Date): boolean =>
  sonErisim !== null && now.getTime() - new Date(sonErisim).getTime() > DEPO_ESKIME_GUNU.value * DAY_MS;

export const KAYNAK = 'Yerel mevzuat deposu';
export const KONSOLIDE_NOTU =
  'Önceki hâller konsolide metne dayanır; hukuki işlemlerde Resmî Gazete metni esastır.';

/**
 * The day follows the time zone of the running process, not UTC.
 */
export const kapsamOf = (now: Date) => [
  { label: 'Kaynak', value: KAYNAK },
  { label: 'Tarih', value: formatDate(now) },
];

/**
 * The legal note stands first in every case; callers can only add messages after it.
 */
export const sorumlulukNotu = (uyarilar: readonly string[] = []): WarningSection => ({
  type: 'warning',
  level: 'bilgi',
  title: 'Kaynak sorumluluğu',
  messages: [MEVZUAT_HUKUKI_NOT, ...uyarilar],
});

/** The screens fill their reports' parameters from their addresses. */
export const ekranParametreleri = (labels: Readonly<Record<string, string>>): ReportParamSpec[] =>
  Object.entries(labels).map(([key, label]) => ({ key, label, type: 'metin' }));
