/*
 * Adds up claim amounts without hiding the ones that are not known, and tells which evidence a
 * line carries. Sums with gaps come out as partial figures, and sums without a single known amount
 * as missing ones.
 */
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import { bigIntToMinor, minorToDecimal, sumMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';

/** A sum that says when some of its amounts are not known. */
export function totalFigure(
  values: readonly (number | null)[],
  label: string,
  sourceId: string,
  emptyNote: string,
  allMissingNote: string,
  /** Of one of the records that was perhaps entered twice. */
  doubt?: string,
): Figure {
  const known = values.filter((value) => value !== null);
  // An empty list and a list of nothing but nulls are both missing, each with its own note.
  if (!known.length) return missing(values.length ? allMissingNote : emptyNote, [], [label], 'para');
  const total = minorToDecimal(sumMinor(known));
  const sources = [src('girdi', sourceId, label, { doubt })];
  const unknown = values.length - known.length;
  return unknown
    ? partial(total, sources, [`${unknown} satırın tutarı`], 'para')
    : figure(total, sources, { unit: 'para' });
}

/**
 * Links each kind of evidence to the field that holds it; `EvidenceKind` and `Evidence` are
 * derived from this map, so a new kind starts here.
 */
const EVIDENCE_FIELDS = {
  fatura: 'invoiceNo',
  banka: 'bankEvidenceRef',
  bordro: 'payrollRef',
  zaman: 'timesheetRef',
  satin_alma: 'purchaseRef',
} as const;
export type EvidenceKind = keyof typeof EVIDENCE_FIELDS;
export type Evidence = Readonly<Record<(typeof EVIDENCE_FIELDS)[EvidenceKind], string | null>>;

export const EVIDENCE_LABELS: Readonly<Record<EvidenceKind, string>> = {
  fatura: 'fatura numarası',
  banka: 'banka kaydı',
  bordro: 'bordro',
  zaman: 'zaman çizelgesi',
  satin_alma: 'satın alma kaydı',
};

/**
 * A reference made of spaces counts as none.
 */
export const hasEvidence = (line: Evidence, kind: EvidenceKind): boolean =>
  Boolean(line[EVIDENCE_FIELDS[kind]]?.trim());

/** Of the lines of which both amounts are known; none without any. */
export function unpaidMinor(
  lines: readonly { amountMinor: number | null; paidMinor: number | null }[],
): number | null {
  // Differences keep their sign: 500 open on one line and 30 overpaid on another leave 470.
  const open = lines.flatMap(({ amountMinor, paidMinor }) =>
    amountMinor === null || paidMinor === null ? [] : amountMinor - paidMinor,
  );
  return open.length ? bigIntToMinor(sumMinor(open)) : null;
}
