// The records of a programme card as rows of one list.
import type { DestekCatalogDetail, SurumKarti } from '#shared/contracts/tesvik/destek/catalogue-entries.ts';
import {
  CRITERION_KIND_LABELS,
  DOC_PHASE_LABELS,
  DOC_REQUIREMENT_LABELS,
  SUPPORT_KIND_LABELS,
} from '#shared/tesvik/destek/catalogue.ts';
import type { VerificationState } from '#shared/tesvik/destek/support-records.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatPercent } from '#shared/text/display.ts';

/**
 * entriesOf fills a row from one of six kinds of record, and entryForm in card-forms.ts takes the
 * same row back to build the edit form. `target` must therefore name the kind that `record` really
 * is, or the form would show the fields of another kind.
 */
export interface CardEntry {
  target: DestekCatalogDetail;
  kind: string;
  title: string;
  detail: string;
  sourceRef: string | null;
  /** None for what needs no verification. */
  verification: VerificationState | null;
  /**
   * The type names just what the kinds share, but entriesOf puts the whole record here. entryForm
   * reads further fields such as versionId and capCurrency from it, so a trimmed copy would lose
   * them on an edit.
   */
  record: { id: string; version: number; status: 'aktif' | 'arsiv' };
}

/**
 * Drops false, null, undefined and empty text before joining, which is why callers can write
 * `condition && text` as a part. ['A', null, false, 'B'] gives "A · B", and a list with nothing
 * left gives an empty string.
 */
const joined = (parts: readonly (string | false | null | undefined)[]) => parts.filter(Boolean).join(' · ');
/**
 * Compares with null rather than testing for truth, so a cap of 0 is still shown. A null currency
 * becomes undefined, the same as leaving the argument out.
 */
const upTo = (minor: number | null, currency?: string | null) =>
  minor !== null && `en çok ${formatMoneyMinor(minor, currency ?? undefined)}`;
/**
 * Gives false for a missing rate, which `joined` then leaves out.
 */
const rate = (text: string | null) => text !== null && formatPercent(text, 2);
/**
 * A code without a label is shown as it is, so the row doesn't lose that part of its detail.
 */
const labelOf = (labels: Readonly<Record<string, string>>, code: string) => labels[code] ?? code;

/** Messages of the catalogue carry dates as they are stored. */
export const withReadableDates = (text: string) => text.replace(/\d{4}-\d{2}-\d{2}/g, formatDate);

/**
 * A version has at most one counting rule, so the title is fixed and the detail tells what the
 * rule says. Empty code lists are tested by length because an empty array is truthy and would
 * leave a bare "sayılmaz: " behind.
 */
function tierRuleEntry(rule: NonNullable<SurumKarti['tierRule']>): CardEntry {
  const { appliesFrom, countFromDate, excludedProgramCodes, supplierOnlyProgramCodes } = rule;
  return {
    target: 'kademe',
    kind: 'Kademe kuralı',
    title: 'Önceki projelerin sayımı',
    detail: joined([
      appliesFrom && `${formatDate(appliesFrom)} ve sonrasında açılan çağrılar`,
      countFromDate && `${formatDate(countFromDate)} öncesinin sözleşmeleri sayılmaz`,
      excludedProgramCodes.length > 0 && `sayılmaz: ${excludedProgramCodes.join(', ')}`,
      supplierOnlyProgramCodes.length > 0 && `yalnız tedarikçiyse: ${supplierOnlyProgramCodes.join(', ')}`,
    ]),
    sourceRef: rule.sourceRef,
    verification: rule.verification,
    record: rule,
  };
}

/**
 * The rows keep this order: counting rule, tiers, terms, criteria, documents, deadlines. Tier 2
 * with fromCount 3 and toCount 5 is titled "2. kademe: 3–5. proje"; without toCount it reads "2.
 * kademe: 3. projeden itibaren". Deadlines sit inside calls, so flatMap lifts them to the same
 * level, and a call without deadlines adds no row.
 */
export const entriesOf = ({
  tierRule,
  tiers,
  documents,
  criteria,
  terms,
  calls,
}: SurumKarti): CardEntry[] => [
  ...(tierRule ? [tierRuleEntry(tierRule)] : []),
  ...tiers.map(
    (tier): CardEntry => ({
      target: 'kademe-satiri',
      kind: 'Kademe',
      title: `${tier.tierNo}. kademe: ${tier.toCount ? `${tier.fromCount}–${tier.toCount}. proje` : `${tier.fromCount}. projeden itibaren`}`,
      detail: joined([rate(tier.rateText), upTo(tier.capMinor)]),
      sourceRef: null,
      verification: null,
      record: tier,
    }),
  ),
  ...terms.map(
    (term): CardEntry => ({
      target: 'kosul',
      kind: 'Destek koşulu',
      title: term.element,
      detail: joined([
        labelOf(SUPPORT_KIND_LABELS, term.supportKind),
        rate(term.rateText),
        upTo(term.capMinor, term.capCurrency),
        term.lowerLimitMinor !== null && `en az ${formatMoneyMinor(term.lowerLimitMinor)}`,
        term.termMonths !== null && `${term.termMonths} ay vade`,
        term.durationMonths !== null && `${term.durationMonths} ay`,
        term.scoreText,
        term.noteText,
      ]),
      sourceRef: term.sourceRef,
      verification: term.verification,
      record: term,
    }),
  ),
  ...criteria.map(
    (criterion): CardEntry => ({
      target: 'olcut',
      kind: 'Ölçüt',
      title: criterion.label,
      detail: joined([
        CRITERION_KIND_LABELS[criterion.kind],
        criterion.paramText,
        criterion.exceptionText && `muafiyet: ${criterion.exceptionText}`,
      ]),
      sourceRef: criterion.sourceRef,
      verification: criterion.verification,
      record: criterion,
    }),
  ),
  ...documents.map(
    (document): CardEntry => ({
      target: 'belge',
      kind: 'Belge',
      title: `${document.code} · ${document.label}`,
      detail: joined([
        DOC_PHASE_LABELS[document.phase],
        DOC_REQUIREMENT_LABELS[document.requirement],
        document.conditionText,
      ]),
      sourceRef: document.sourceRef,
      verification: null,
      record: document,
    }),
  ),
  ...calls.flatMap(({ call, deadlines }) =>
    deadlines.map(
      (deadline): CardEntry => ({
        target: 'son-tarih',
        kind: 'Son tarih',
        title: joined([call.callNo, deadline.label ?? call.title]),
        detail: withReadableDates(deadline.message),
        sourceRef: deadline.sourceRef,
        verification: null,
        record: deadline,
      }),
    ),
  ),
];
