// Which analyses exist for which kind of books: most need a trial balance, which only balance-sheet books give.

import { D, type Decimal } from '../../money/decimal.ts';
import type { BookType } from '../../sirket/companies/book-types.ts';
import { formatFraction } from '../../text/numbers.ts';
import type { ApplicabilityCell, ApplicabilityRow } from './row.ts';
import { DENETIM_ROWS } from './rows/audit-families.ts';
import { UYUM_ROWS } from './rows/compliance.ts';
import { GOSTERGE_ROWS } from './rows/indicators.ts';
import { GENEL_OZET_ROWS } from './rows/overview.ts';
import { VERGI_ROWS } from './rows/taxes.ts';
import { TRIAL_BALANCE_RISK_ROWS } from './rows/trial-balance-risks.ts';
import { APPLICABILITY_STATUS_LABELS, type ApplicabilityStatus } from './status.ts';

/**
 * Codes must be unique across all these groups, not just within one, because they end up in a
 * single map.
 */
export const APPLICABILITY_ROWS: readonly ApplicabilityRow[] = [
  ...GOSTERGE_ROWS,
  ...VERGI_ROWS,
  ...UYUM_ROWS,
  ...DENETIM_ROWS,
  ...GENEL_OZET_ROWS,
  ...TRIAL_BALANCE_RISK_ROWS,
];

/**
 * Built once when the module loads; if two rows had the same code, the later one would win without
 * an error.
 */
const rowByCode = new Map(APPLICABILITY_ROWS.map((row) => [row.code, row]));

/**
 * What a caller gets for one item and one kind of books: the cell made flat, with its label added.
 */
export interface ApplicabilityResult {
  status: ApplicabilityStatus;
  statusLabel: string;
  reason: string;
  /** The path of the screen to use instead. */
  alternative: string | null;
  alternativeTitle: string | null;
}

/**
 * Both alternative fields come from the same screen, so they are null together when the cell has
 * none.
 */
export const resultOf = ({ status, reason, alternative }: ApplicabilityCell): ApplicabilityResult => ({
  status,
  statusLabel: APPLICABILITY_STATUS_LABELS[status],
  reason,
  alternative: alternative?.path ?? null,
  alternativeTitle: alternative?.title ?? null,
});

/**
 * Undefined means an unknown code; the row type demands a cell for each kind of books. Audit
 * scenarios use this raw cell to combine it with their inputs.
 */
export const cellOf = (code: string, bookType: BookType): ApplicabilityCell | undefined =>
  rowByCode.get(code)?.cells[bookType];

/** None for an item that the table doesn't know. */
export function applicabilityOf(code: string, bookType: BookType): ApplicabilityResult | undefined {
  const cell = cellOf(code, bookType);
  return cell && resultOf(cell);
}

/** An item that the table doesn't know concerns everybody. */
export const applicabilityTag = (code: string, bookType: BookType): ApplicabilityResult =>
  applicabilityOf(code, bookType) ??
  resultOf({ status: 'uygulanir', reason: 'Bu kalem için defter türü kısıtı tanımlı değil.' });

/**
 * The three counts can add up to less than the total, since an item with another status is counted
 * only there.
 */
export interface ApplicabilityCounts {
  total: number;
  applicable: number;
  partial: number;
  notApplicable: number;
  /** What applies, if only in part, as a fraction of all; none of nothing. */
  share: Decimal | null;
  text: string;
}

export function applicabilityShare(
  items: readonly { status: string }[],
  noun = 'kalem',
): ApplicabilityCounts {
  const total = items.length;
  const countOf = (wanted: ApplicabilityStatus) => items.filter(({ status }) => status === wanted).length;
  const applicable = countOf('uygulanir');
  const partial = countOf('kismen');
  const notApplicable = countOf('uygulanmaz');
  // An empty list has no share; the check also avoids dividing by zero. With 2 in full and 1 in
  // part out of 4 the share is 0.75.
  const share = total ? D(applicable + partial).div(total) : null;
  // The share is a Decimal object and therefore truthy even at zero, so a list in which nothing
  // applies still gets the sentence with counts; only an empty list gets the other one. The
  // percentage is rounded to a whole number.
  const text = share
    ? `Toplam ${total} ${noun}: ${applicable} uygulanır, ${partial} kısmen uygulanır, ${notApplicable} bu defter türünde uygulanmaz; uygulanabilir pay ${formatFraction(share, 0)}.`
    : `Bu bölümde değerlendirilecek ${noun} yok.`;
  return { total, applicable, partial, notApplicable, share, text };
}
