/*
 * Builds the checklist of period-closing entries by running one rule for each closing code against
 * the same input. Before an item joins the list, its verdict may be weakened: one correction
 * applies when the lines lack a balance sheet, another when only the opening balances are lacking.
 * Counts, quality level and headline are then derived from the corrected items, so they have to
 * come after the loop. The generator pauses after each item, and the plain function runs the same
 * generator through at once.
 */
import {
  lacksBalanceSheet,
  NO_BALANCE_SHEET,
  UNKNOWN_BALANCE,
} from '#shared/analiz/tablolar/lines/income-alone.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import {
  CLOSING_CHECKLIST_CODES,
  CLOSING_CHECKLIST_STATUS_LABELS,
  type ClosingCode,
  type ClosingQualityLevel,
} from '#shared/kapanis/closing-checklist.ts';
import { NO_OPENING } from '../analiz/open-books.ts';
import { itemOf } from './item.ts';
import { accrualItem } from './items/accruals.ts';
import { depreciationItem } from './items/depreciation.ts';
import { discountItem } from './items/discount.ts';
import { fxItem } from './items/fx.ts';
import { inventoryItem } from './items/inventory.ts';
import { partnerItem } from './items/partners.ts';
import { provisionalTaxItem } from './items/provisional-tax.ts';
import { reflectionItem } from './items/reflection.ts';
import { severanceItem } from './items/severance.ts';
import type {
  Checklist,
  ChecklistCounts,
  ChecklistInput,
  ChecklistItem,
  ChecklistQuality,
} from './records.ts';
import { CLOSING_CHECKLIST_NOTE } from './texts.ts';

/**
 * Keyed by the full set of closing codes, so a code added to that type does not compile until it
 * has a rule here.
 */
const RULES: Readonly<Record<ClosingCode, (input: ChecklistInput, interim: boolean) => ChecklistItem>> = {
  AMORTISMAN: depreciationItem,
  KIDEM: severanceItem,
  REESKONT: discountItem,
  KUR_DEGERLEME: fxItem,
  STOK_SMM: inventoryItem,
  YANSITMA: reflectionItem,
  DONEM_AYIRICI: accrualItem,
  GECICI_VERGI: provisionalTaxItem,
  ORTAK_CARI: partnerItem,
};

/** What they conclude from an account without a balance. */
const REST_ON_BALANCES: readonly ClosingCode[] = [
  'AMORTISMAN',
  'KIDEM',
  'REESKONT',
  'KUR_DEGERLEME',
  'DONEM_AYIRICI',
  'ORTAK_CARI',
];

function withoutOpening(item: ChecklistItem): ChecklistItem {
  // An entry found as made stays proven without opening balances. Any other status, including
  // 'uygulanmaz', falls back to undetermined for the listed codes, since the rule drew it from
  // balances that may be incomplete.
  if (item.status === 'yapilmis' || !REST_ON_BALANCES.includes(item.code)) return item;
  const status = 'belirlenemedi';
  // Status and label change together so they cannot disagree. The rule's own message stays, with
  // the reason for the doubt appended.
  return {
    ...item,
    status,
    statusLabel: CLOSING_CHECKLIST_STATUS_LABELS[status],
    message: `${item.message} ${NO_OPENING}`,
  };
}

/** An income statement alone may show that an entry was made, never that none was needed. */
const withoutBalanceSheet = (item: ChecklistItem): ChecklistItem =>
  item.status === 'yapilmis'
    ? { ...item, evidence: UNKNOWN_BALANCE }
    : itemOf(item.code)('belirlenemedi', {
        message: NO_BALANCE_SHEET,
        recommendation: 'Dönemin mizanını ya da bilançosunu yükleyip analizi yeniden çalıştırın.',
        evidence: UNKNOWN_BALANCE,
      });

/** Which of the entries that close a period the trial balance shows as made. */
export function* kapanisListesiInSteps(input: ChecklistInput): Steps<Checklist> {
  const { months, closesYear } = input.period;
  const interim = !closesYear;
  const isUnknown = lacksBalanceSheet(input.lines);
  const items: ChecklistItem[] = [];
  for (const code of CLOSING_CHECKLIST_CODES) {
    const item = RULES[code](input, interim);
    // The missing balance sheet takes precedence: its correction replaces the whole finding, so
    // the one for missing openings is not applied on top.
    if (isUnknown) items.push(withoutBalanceSheet(item));
    else items.push(input.lacksOpening ? withoutOpening(item) : item);
    yield;
  }
  const counts = countsOf(items);
  return { interim, months, items, counts, quality: qualityOf(counts, items), note: CLOSING_CHECKLIST_NOTE };
}

export const kapanisKontrolListesi = (input: ChecklistInput): Checklist =>
  atOnce(kapanisListesiInSteps(input));

/**
 * Starts all four statuses at zero, so the headline can print a number for a status no item has.
 */
export function countsOf(items: readonly ChecklistItem[]): ChecklistCounts {
  const counts = { yapilmis: 0, yapilmamis: 0, belirlenemedi: 0, uygulanmaz: 0 };
  for (const { status } of items) counts[status] += 1;
  return counts;
}

export function qualityOf(counts: ChecklistCounts, items: readonly ChecklistItem[]): ChecklistQuality {
  const { yapilmis, yapilmamis, belirlenemedi, uygulanmaz } = counts;
  return {
    level: levelOf(counts),
    headline: `${items.length} maddeden ${yapilmis} yapılmış, ${yapilmamis} yapılmamış görünüyor, ${belirlenemedi} belirlenemedi, ${uygulanmaz} uygulanmaz.`,
    openItems: items.filter(({ status }) => status === 'yapilmamis').map(({ title }) => title),
  };
}

/**
 * One missing entry outweighs any number of undetermined ones: 1 and 5 give 'dikkat', 0 and 5
 * 'belirsiz', 0 and 0 'iyi'.
 */
function levelOf({ yapilmamis, belirlenemedi }: ChecklistCounts): ClosingQualityLevel {
  if (yapilmamis) return 'dikkat';
  return belirlenemedi ? 'belirsiz' : 'iyi';
}
