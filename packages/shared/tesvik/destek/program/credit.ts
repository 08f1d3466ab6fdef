/*
 * Turns a credit's amounts, bank status and term into a usable amount, a one-sentence summary and
 * a list of warnings. The warnings and the usable amount are worked out separately, so an exceeded
 * limit is reported but doesn't lower the figure. Amounts arrive in minor units and become
 * decimals only for a figure or a comparison. A further check, which the assessment itself doesn't
 * run, compares a typed support amount with a plain percentage of the principal.
 */
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { minorToDecimal } from '../../../money/minor.ts';
import { src } from '../../../money/source-ref.ts';
import { readDecimal } from '../../../text/display.ts';

/**
 * The status type is derived from this list, so a value added here also has to get a case in
 * usableCredit before the code type-checks.
 */
export const BANK_STATUSES = ['bekliyor', 'tahsis_edildi', 'kullandirildi', 'reddedildi'] as const;
export type BankStatus = (typeof BANK_STATUSES)[number];

export interface CreditInput {
  /** The credit that KOSGEB accepted as the basis of its support. */
  kosgebBasisMinor: number | null;
  requestedMinor: number | null;
  bankAllocatedMinor: number | null;
  bankStatus: BankStatus;
  termMonths: number | null;
}

export interface CreditLimits {
  verified: boolean;
  lowerLimitMinor: number | null;
  upperLimitMinor: number | null;
  maxTermMonths: number | null;
}

export interface CreditAssessment {
  usable: Figure;
  issues: string[];
  summary: string;
}

/** Interest support is what the payment approval says, not a share of the principal: the usual slip gives itself away. */
export function principalTimesScoreTrap(
  supportMinor: number | null,
  principalMinor: number | null,
  scoreText: string | null,
): string | null {
  // With any of the three unknown there is nothing to compare, and null means no suspicion.
  if (supportMinor === null || principalMinor === null || scoreText === null) return null;
  // "%4,5" becomes "4.5" before it is read.
  const score = readDecimal(scoreText.replace(',', '.').replace('%', '').trim());
  // Unreadable text ends here too. A zero score has to, because a support of 0 would equal 0% of
  // any principal and raise a false warning.
  if (!score?.greaterThan(0)) return null;
  // A principal of 10,000,000 minor units is 100,000; at 4.5 the product is 4,500.00, so a support
  // of 450,000 minor units matches and 450,001 doesn't. Rounding to two places brings the product
  // to the precision of the typed amount.
  const product = minorToDecimal(principalMinor).times(score).dividedBy(100).toDecimalPlaces(2);
  return minorToDecimal(supportMinor).equals(product)
    ? "Girilen destek tutarı anapara × destek puanına eşit çıkıyor. Faiz / kâr payı desteği anaparanın yüzdesi değildir; tutarı KOSGEB Destek Ödeme Oluru'ndan alın."
    : null;
}

/**
 * An unknown value or limit is no breach, and neither is a value equal to its limit.
 */
const below = (value: number | null, limit: number | null) =>
  value !== null && limit !== null && value < limit;
const above = (value: number | null, limit: number | null) => below(limit, value);

function limitIssues(
  { kosgebBasisMinor, requestedMinor, termMonths }: CreditInput,
  limits: CreditLimits | null,
): string[] {
  // Limits that are absent or unverified give this one notice instead of an empty list, which
  // would read as a passed check.
  if (!limits?.verified)
    return [
      'Kredi alt / üst limiti ve vade sınırı katalogda doğrulanmış olmadığı için limit kontrolü yapılamadı.',
    ];
  const { lowerLimitMinor, upperLimitMinor, maxTermMonths } = limits;
  // Every message is built before its condition is looked at, so the term text may hold "null";
  // such a text is dropped below, because above() is false for a null.
  const issues: [boolean, string][] = [
    [
      below(kosgebBasisMinor, lowerLimitMinor),
      "KOSGEB'in kabul ettiği kredi kullandırım tutarı programın kredi alt limitinin altında.",
    ],
    [
      above(kosgebBasisMinor, upperLimitMinor),
      "KOSGEB'in kabul ettiği kredi kullandırım tutarı programın kredi üst limitini aşıyor.",
    ],
    [
      above(requestedMinor, upperLimitMinor),
      'Bankadan talep edilen tutar programın kredi üst limitini aşıyor.',
    ],
    [
      above(termMonths, maxTermMonths),
      `Kredi vadesi (${termMonths} ay) programın azami vadesini (${maxTermMonths} ay) aşıyor.`,
    ],
  ];
  return issues.flatMap(([found, message]) => (found ? message : []));
}

const SOURCES = [src('girdi', 'kos_credits', 'KOSGEB kabulü ve banka tahsisi')];

/**
 * The figure carries the full note, while the summary repeats it unless a shorter one is passed.
 */
const notUsable = (note: string, name: string, summary = note) => ({
  usable: missing(note, SOURCES, [name], 'para'),
  summary,
});

/** Only what the bank has allocated can be used; KOSGEB's acceptance alone is no credit. */
function usableCredit({
  bankStatus,
  bankAllocatedMinor,
  kosgebBasisMinor,
}: CreditInput): Omit<CreditAssessment, 'issues'> {
  switch (bankStatus) {
    case 'reddedildi':
      return notUsable(
        'Banka krediyi tahsis etmedi; KOSGEB kabulü tek başına kredi anlamına gelmez, destek kullanılamaz.',
        'banka tahsisi',
      );
    case 'bekliyor':
      return notUsable(
        'Banka kararı bekleniyor; KOSGEB kabulü kredinin tahsis edildiği anlamına gelmez.',
        'banka tahsisi',
      );
    case 'tahsis_edildi':
    case 'kullandirildi':
      // The status alone gives no amount, so a null allocation stays missing and doesn't fall back
      // to KOSGEB's basis.
      if (bankAllocatedMinor === null)
        return notUsable(
          'Banka tahsis etti olarak işaretli ama tahsis tutarı girilmemiş.',
          'banka tahsis tutarı',
          'Banka tahsisi işaretli, tutar eksik.',
        );
      // Allocated 90,000 and accepted 80,000 minor units give 800. With no accepted amount the
      // allocation is compared with itself and stands.
      return {
        usable: figure(
          minorToDecimal(Math.min(bankAllocatedMinor, kosgebBasisMinor ?? bankAllocatedMinor)),
          SOURCES,
          { unit: 'para' },
        ),
        summary: "Kullanılabilir kredi, bankanın tahsis ettiği ile KOSGEB'in kabul ettiği tutarın küçüğüdür.",
      };
    // Reaching this with a real status is a type error, which forces a decision for each new one.
    default:
      return bankStatus satisfies never;
  }
}

export function assessCredit(credit: CreditInput, limits: CreditLimits | null): CreditAssessment {
  const issues = limitIssues(credit, limits);
  // This needs no catalogue limits, so it is added even when the limit check could not be made.
  if (above(credit.bankAllocatedMinor, credit.kosgebBasisMinor))
    issues.push(
      "Bankanın tahsis ettiği tutar KOSGEB'in kabul ettiği tutardan fazla; destek yalnız kabul edilen tutara göre verilir.",
    );
  return { ...usableCredit(credit), issues };
}
