// The duty to invest as a year's benefit brings it about, whether or not anybody has recorded it.
import { D, type Decimal, ZERO } from '../../money/decimal.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { yearlyReturnDue } from '../../sirket/companies/return-due.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatTRY } from '../../text/display.ts';
import { computeVcObligation } from './obligation.ts';
import type { VcRegime } from './obligation-values.ts';

export interface YearBenefit {
  regime: VcRegime;
  /** As the user reads it: "2025 Ar-Ge ve tasarım indirimi". */
  label: string;
  incomeYear: number;
  /** The last day of the fiscal year. */
  yearEnd: string;
  amountMinor: number;
  /** The company's partners declare its income, each the own share. */
  byPartners?: boolean;
}

export interface ArisingDuty {
  deadline: string;
  /** What is to be invested by when, and what it costs not to. */
  text: string;
}

/** What of a benefit's duty nobody has recorded; none below the amount at which the law begins. */
export function arisingDuty(
  { yearEnd, amountMinor, byPartners = false, ...benefit }: YearBenefit,
  set: ParameterSet,
  today: string,
  /** What is recorded of it; none where the record doesn't tell. */
  recorded: Decimal | null = ZERO,
): ArisingDuty | null {
  const { required, deadline, status, correctionNote, threshold } = computeVcObligation(
    {
      ...benefit,
      declarationYear: null,
      // The money is set aside with the year's return.
      fundYear: Number(yearlyReturnDue(yearEnd, 'AS').slice(0, 4)),
      sourceAmountMinor: amountMinor,
      investDeadline: null,
      requiredManualMinor: null,
      requiredManualBasis: null,
      investments: [],
    },
    set,
    today,
  );
  if (status === 'yukumluluk_yok' || !required.value || !recorded) return null;
  const lacking = required.value.minus(recorded);
  if (lacking.lessThanOrEqualTo(0)) return null;
  if (byPartners)
    return {
      deadline,
      text: `${benefit.label}: kazancı ortaklar beyan eder; yatırım yükümlülüğü yalnız payına ${formatTRY(D(threshold ?? 0))} ya da fazlası düşen ortağındır. Ortakların hepsi bu tutara ulaşıyorsa ya da ortaklık kurumlar vergisi ödüyorsa ${formatDateTR(deadline)} tarihine kadar toplam ${formatTRY(lacking)} yatırılmalı.`,
    };
  const known = recorded.isZero()
    ? ''
    : ` (yükümlülük ${formatTRY(required.value)}, kayıtlı olan ${formatTRY(recorded)})`;
  return {
    deadline,
    text: `${benefit.label}: ${formatTRY(lacking)}${known} beyannameyle birlikte geçici bir hesaba ayrılmalı ve ${formatDateTR(deadline)} tarihine kadar girişim sermayesine yatırılmalı. ${correctionNote}`,
  };
}
