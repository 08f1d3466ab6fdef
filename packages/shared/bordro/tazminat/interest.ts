// Simple interest on an employee's gross claims.
import {
  computeLegalRateAccrual,
  type LegalRateEntry,
  ledgerRateEntries,
} from '../../karar/faiz/legal-accrual.ts';
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { type Figure, partial } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import { LEGAL_INTEREST_CODE } from '../../parametre/payroll-codes.ts';
import type { ParameterReader } from '../../parametre/reader.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatTRY as tl } from '../../text/display.ts';
import { yuzdeMetni as percent } from '../../vergi/hesap/texts.ts';
import { missingMoney, moneyFigure, totalOf } from '../calculation.ts';
import { INTEREST_KIND_LABELS } from '../kinds.ts';
import type { LaborClaimsResult } from './results.ts';

export type InterestRate = 'yasal' | 'mevduat';

export interface InterestInput {
  /** `kanuni` gives each claim its own rate. */
  kind: InterestRate | 'kanuni';
  /**
   * Claims that fall due later start on their own day instead; an earlier `due` doesn't move the
   * start back.
   */
  startDate: string;
  endDate: string;
  /** The deposit rate; none with `yasal`. */
  annualRate: Decimal | null;
}

/** One rate on everything. */
type SingleRate = InterestInput & { kind: InterestRate };

export interface Owed {
  /**
   * Must differ between claims that are passed together: the principal is added up from an object
   * keyed by label, where a repeated label would replace the first amount.
   */
  label: string;
  /**
   * May have no value; such a claim is kept, and makes the principal of its group missing.
   */
  amount: Figure;
  /** The rate that the law gives the claim. */
  rate: InterestRate;
  /** The employee's last day, for what is owed only from then on. */
  due?: string | undefined;
}

/** No law sets a rate for notice and leave pay, so they bear the general one. */
const RATE_BASIS: Readonly<Record<InterestRate, string>> = {
  mevduat: 'mevduata uygulanan en yüksek faiz (1475 md. 14, 4857 md. 34)',
  yasal: 'yasal faiz (3095 md. 1 ve 2)',
};

interface Accrued {
  interest: NonNullable<LaborClaimsResult['interest']>;
  steps: string[];
  warnings: string[];
}

/**
 * Gives the accrual its rates: the one typed rate for `mevduat`, or the versions in the ledger for
 * `yasal`.
 */
function rateEntries(
  { kind, startDate, endDate, annualRate }: SingleRate,
  reader: ParameterReader,
): LegalRateEntry[] {
  if (kind === 'mevduat') {
    const source = `Yıllık mevduat faizi ${percent(annualRate)} (girdi)`;
    const typed = {
      periodType: 'yillik',
      effectiveFrom: startDate,
      effectiveTo: null,
      source,
      sourceRef: src('girdi', 'faiz-orani', source),
    } as const;
    // The typed rate is open-ended from the start date, so it covers the whole span. Without a
    // rate the list is empty, no period can bear interest, and the total comes out as missing, not
    // as zero.
    return annualRate ? [{ ...typed, rate: annualRate }] : [];
  }
  // The comparisons are strict, so a version that begins on the end date, or stops on the start
  // date, is left out. The filter comes before the marking, so that such a version isn't reported
  // as used.
  const applied = ledgerRateEntries(
    reader.versionsBetween(LEGAL_INTEREST_CODE, startDate, endDate),
    LEGAL_INTEREST_CODE,
    'yillik',
  ).filter(
    ({ entry: { effectiveFrom, effectiveTo } }) =>
      effectiveFrom < endDate && (!effectiveTo || effectiveTo > startDate),
  );
  for (const { parameter } of applied) reader.markUsed(parameter);
  return applied.map(({ entry }) => entry);
}

/**
 * Accrues one principal at one kind of rate from one start date. Days without a rate leave a
 * partial total with a warning.
 */
function interestOn(principal: Figure, input: SingleRate, reader: ParameterReader): Accrued {
  const { kind, startDate, endDate } = input;
  const heading = { kind, startDate, endDate, principal };
  const { value } = principal;
  // Nothing is accrued on an unknown principal. The total passes on the names missing from the
  // principal, so the reader sees the real cause.
  if (!value) {
    const interest: Accrued['interest'] = {
      ...heading,
      periods: [],
      total: missingMoney('Faiz hesaplanamadı: anapara eksik.', principal.missing),
    };
    return { interest, steps: [], warnings: [] };
  }
  const { periods, uncoveredGaps } = computeLegalRateAccrual(
    value,
    startDate,
    endDate,
    rateEntries(input, reader),
  );
  // Asking for the uncovered day is what names it among the missing values.
  if (kind === 'yasal')
    for (const { gapStart } of uncoveredGaps) reader.decimal(LEGAL_INTEREST_CODE, gapStart);
  const warnings = uncoveredGaps.map(
    ({ gapStart, gapEnd }) =>
      `${formatDateTR(gapStart)} – ${formatDateTR(gapEnd)} arası için faiz oranı yok; bu günlere faiz işletilmedi.`,
  );
  // Each period is rounded before it is added, with the same `toMoney` that `moneyFigure` applies
  // to the amounts listed below. The total is thus the sum of the amounts shown; rounding only at
  // the end could differ from it.
  const sum = periods.reduce((total, { accrualAmount }) => total.plus(toMoney(accrualAmount)), ZERO);
  const sources = periods.flatMap(({ sourceRef }) => sourceRef ?? []);
  const note = warnings.join(' ');
  // A gap in the rates makes the sum partial, with the warnings as its note. If there are no
  // periods at all, even this isn't used, and the total below is missing.
  const known = note ? partial(sum, sources, [LEGAL_INTEREST_CODE], 'para', note) : moneyFigure(sum, sources);
  const interest: Accrued['interest'] = {
    ...heading,
    periods: periods.map(({ periodStart, periodEnd, days, rate, accrualAmount, sourceRef }) => ({
      kind,
      from: periodStart,
      to: periodEnd,
      days,
      rate: rate.toString(),
      amount: moneyFigure(accrualAmount, sourceRef ? [sourceRef] : []),
    })),
    total: periods.length ? known : missingMoney(note, [LEGAL_INTEREST_CODE]),
  };
  const steps = periods.map(
    ({ periodStart, periodEnd, days, rate, accrualAmount }) =>
      `Faiz (${formatDateTR(periodStart)} – ${formatDateTR(periodEnd)}) = ${tl(value)} × ${percent(rate)} × ${days}/365 = ${tl(accrualAmount)}.`,
  );
  return { interest, steps, warnings };
}

const principalOf = (owed: readonly Owed[]): Figure =>
  totalOf(Object.fromEntries(owed.map(({ label, amount }) => [label, amount])));

const namesOf = (owed: readonly Owed[]): string => owed.map(({ label }) => label).join(', ');

/**
 * Splits the claims into groups that share a rate and a start date, accrues each group through
 * `interestOn`, and joins the results. Reads and marks go to the caller's reader, so the caller
 * must take its summary afterwards.
 */
export function interestOnClaims(
  claims: readonly Owed[],
  input: InterestInput,
  reader: ParameterReader,
): Accrued {
  // Removes only amounts known to be zero, so they aren't named in headings or warnings. A missing
  // amount passes, because `undefined` isn't zero.
  const owed = claims.filter(({ amount }) => !amount.value?.isZero());
  const { kind, startDate, endDate } = input;
  // The later of the two days. With a start of 2024-01-01, a claim due on 2024-03-31 starts on
  // that day, and one due on 2023-12-15 starts on 2024-01-01.
  const startOf = ({ due = startDate }: Owed) => (due > startDate ? due : startDate);
  // A claim that would start on or after the end date bears nothing and isn't in the principal,
  // but it stays in `owed` for the warnings below.
  const bearing = owed.filter((claim) => startOf(claim) < endDate);
  const groups = (['mevduat', 'yasal'] as const).flatMap((rate) => {
    // With a single kind, the matching rate takes every claim and the other one gets none. With
    // `kanuni`, each claim goes to its own rate.
    const own = bearing.filter((claim) => rate === (kind === 'kanuni' ? claim.rate : kind));
    return [...Map.groupBy(own, startOf)].map(([from, group]) => {
      const sum = principalOf(group);
      const law = kind === 'kanuni' ? `, ${RATE_BASIS[rate]}` : '';
      return {
        ...interestOn(sum, { ...input, kind: rate, startDate: from }, reader),
        name: `${INTEREST_KIND_LABELS[rate]}, ${formatDateTR(from)} sonrası`,
        heading: `${namesOf(group)}: toplam ${tl(sum.value)}${law}.`,
      };
    });
  });
  // A lone group keeps its own total, with its sources and note. Several are added by `totalOf`
  // under names made of rate and start date, which can't collide because groups differ in one of
  // them.
  const [only, another] = groups;
  // Groups can report the same gap in the rates; the `Set` in the result leaves each sentence
  // once.
  const warnings = groups.flatMap((group) => group.warnings);
  const later = owed.filter((claim) => startOf(claim) > startDate);
  if (later[0])
    warnings.push(
      `${namesOf(later)} ancak işten çıkışta (${formatDateTR(startOf(later[0]))}) istenebilir; önceki günlere faiz işletilmedi.`,
    );
  const others = kind === 'kanuni' ? [] : owed.filter(({ rate }) => rate !== kind);
  if (others[0])
    warnings.push(
      `Bütün alacaklara tek faiz uygulandı; şunların kanundaki faizi ${RATE_BASIS[others[0].rate]}: ${namesOf(others)}.`,
    );
  return {
    interest: {
      kind,
      startDate,
      endDate,
      principal: principalOf(bearing),
      periods: groups.flatMap(({ interest }) => interest.periods),
      total:
        only && !another
          ? only.interest.total
          : totalOf(Object.fromEntries(groups.map(({ name, interest }) => [name, interest.total]))),
    },
    steps: groups.flatMap(({ heading, steps }) =>
      kind === 'kanuni' || another ? [heading, ...steps] : steps,
    ),
    warnings: [...new Set(warnings)],
  };
}
