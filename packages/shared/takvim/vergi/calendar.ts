/*
 * Holds the fixed values and wording of the tax calendar screen and links its rows to returns. A
 * row's days left give a phase, which together with the same number becomes the status text.
 * Separately, a row's tax type and period label are translated into the kind and period of the
 * return that it stands for, so that the two can be matched. Everything here is a constant or a
 * pure function: no clock is read, so callers must pass the days left themselves.
 */
import type { DeclarationKind } from '../../beyanname/kinds.ts';
import { defined } from '../../money/defined.ts';
import { TAKVIM_VERGI_TURLERI } from '../../parametre/seeds/calendar.ts';
import { isTaxDeadline } from '../../parametre/tax-deadline.ts';
import { monthsOfPeriod } from '../../sirket/periods/period-label.ts';

export const VERGI_TAKVIMI_REPORT_CODE = 'uyum.vergi-takvimi';
export const VERGI_TAKVIMI_PATH = '/uyum/vergi-takvimi';

const OWN_RULE = 'Programın kendi uyarı süresi; yasal bir süre değildir.';
export const TAX_ATTENTION_DAYS = defined(7, OWN_RULE, '2025-01-01');
export const TAX_CRITICAL_DAYS = defined(2, OWN_RULE, '2025-01-01');
/** So far ahead the home screen and the due calendar show tax deadlines. */
export const VERGI_SON_GUN_PENCERESI_GUN = 30;

export const TAX_CALENDAR_NOTE =
  'Takvim genel süreleri gösterir. Yerleşik listede mali tatil ve tek seferlik uzatmalar işlenmemiştir; kesin tarih için GİB Vergi Takvimi esas alınır.';

/**
 * The label record below is keyed by this tuple, so a source added here without a label is a type
 * error.
 */
export const TAX_CALENDAR_SOURCES = ['paket', 'GIB', 'manuel'] as const;
export const TAX_CALENDAR_SOURCE_LABELS: Readonly<Record<(typeof TAX_CALENDAR_SOURCES)[number], string>> = {
  paket: 'Parametre paketi',
  GIB: 'GİB Vergi Takvimi',
  manuel: 'Elle eklendi',
};

export const TAX_CALENDAR_PHASES = ['gecmis', 'bugun', 'yaklasan', 'ileride'] as const;
export type TaxCalendarPhase = (typeof TAX_CALENDAR_PHASES)[number];
export const TAX_CALENDAR_PHASE_LABELS: Readonly<Record<TaxCalendarPhase, string>> = {
  gecmis: 'Geçti',
  bugun: 'Son gün',
  yaklasan: 'Yaklaşıyor',
  ileride: 'İleride',
};

/**
 * Expects whole days: negative once the day has passed. With the 7 days set above, 1 to 7 give
 * 'yaklasan' and 8 or more 'ileride'. The order of the checks matters, as the last comparison
 * would also accept zero and negative numbers.
 */
export function phaseOf(daysLeft: number): TaxCalendarPhase {
  if (daysLeft < 0) return 'gecmis';
  if (daysLeft === 0) return 'bugun';
  return daysLeft <= TAX_ATTENTION_DAYS.value ? 'yaklasan' : 'ileride';
}

/**
 * The sign is only told in words: -3 becomes “3 gün önce”, 3 becomes “3 gün kaldı”.
 */
export function daysText(daysLeft: number): string {
  if (daysLeft === 0) return 'Bugün';
  return daysLeft < 0 ? `${-daysLeft} gün önce` : `${daysLeft} gün kaldı`;
}

/**
 * A row that is no tax deadline shows “Yürürlük” in place of its phase, whatever that phase is,
 * but keeps the count of days.
 */
export const phaseText = (item: { phase: TaxCalendarPhase; daysLeft: number; taxType: string }): string =>
  `${isTaxDeadline(item) ? TAX_CALENDAR_PHASE_LABELS[item.phase] : 'Yürürlük'} · ${daysText(item.daysLeft)}`;

export const packageVersionText = (version: string): string => `Sürüm ${version.replace(/^yerlesik-/i, '')}`;

/**
 * A tax type without an entry here has no return to match, and calendarPeriod answers null for it.
 */
export const CALENDAR_DECLARATION_KIND: ReadonlyMap<string, DeclarationKind> = new Map([
  [TAKVIM_VERGI_TURLERI.kdv, 'kdv1'],
  [TAKVIM_VERGI_TURLERI.kdv2, 'kdv2'],
  [TAKVIM_VERGI_TURLERI.muhtasar, 'muhtasar'],
  [TAKVIM_VERGI_TURLERI.gecici, 'gecici'],
  [TAKVIM_VERGI_TURLERI.kurumlar, 'kurumlar'],
]);

/** The periods for which a return counts: a quarterly VAT or withholding return covers its three months. */
export const periodsOfReturn = (kind: DeclarationKind, periodLabel: string): readonly string[] =>
  kind === 'kdv1' || kind === 'muhtasar' ? monthsOfPeriod(periodLabel) : [periodLabel];

/** The return that a row stands for; none for a row that is only a payment. */
export function calendarPeriod({
  taxType,
  title,
  periodLabel,
}: {
  taxType: string;
  title: string;
  periodLabel: string;
}): { kind: DeclarationKind; periodLabel: string } | null {
  const kind = CALENDAR_DECLARATION_KIND.get(taxType);
  // The title tells a return from a mere payment; the search is case-sensitive, so the word must
  // be written with a capital B.
  if (!kind || !periodLabel || !title.includes('Beyan')) return null;
  if (kind !== 'gecici') return { kind, periodLabel };
  // The fourth quarter is filed in the next year, so its row bears the tax year alone.
  const [, year, quarter = '4'] = /^(\d{4})(?:$|-Ç([1-4]))/.exec(periodLabel) ?? [];
  // “2025-Ç2” gives “2025-Q2” and “2025” gives “2025-Q4”; a label such as “2025-06” doesn't match
  // and gives null.
  return year ? { kind, periodLabel: `${year}-Q${quarter}` } : null;
}
