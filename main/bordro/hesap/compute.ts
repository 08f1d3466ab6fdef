// From what was asked, in kuruş, to a result with its journal entries: the same for showing and for saving.
import { asEstimated } from '#shared/bordro/calculation.ts';
import { calculateLaborClaims } from '#shared/bordro/tazminat/labor-claims.ts';
import { calculateSeverance } from '#shared/bordro/tazminat/severance.ts';
import { calculateSgkIncentives } from '#shared/bordro/tesvik/amounts.ts';
import { type BulkRow, calculateBulkPayroll } from '#shared/bordro/ucret/bulk.ts';
import { netToGross } from '#shared/bordro/ucret/net-to-gross.ts';
import { lacksCumulative } from '#shared/bordro/ucret/parameters.ts';
import {
  calculatePayroll,
  MISSING_CUMULATIVE_NOTE,
  markMissingCumulative,
} from '#shared/bordro/ucret/payroll.ts';
import { calculatePayrollYear } from '#shared/bordro/ucret/yearly.ts';
import {
  bordroBrutNetYevmiyesi,
  bordroTopluYevmiyesi,
  bordroYillikYevmiyesi,
  iscilikAlacaklariYevmiyesi,
  kidemIhbarYevmiyesi,
  sgkTesvikYevmiyesi,
} from '#shared/bordro/yevmiye.ts';
import type { InputOfKind, PayrollCalculation, StaffRow } from '#shared/contracts/bordro/inputs.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { ParameterUseSummary } from '#shared/parametre/uses.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { JournalEntryProposal } from '#shared/vergi/yevmiye/proposal.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { PayrollLedger } from '../ledger.ts';

/**
 * Turns kuruş into lira: 12345 becomes 123.45. A missing amount becomes null, while 0 remains an
 * amount; a plain test for truth would mix up the two.
 */
const lira = (minor: number | null | undefined) => (typeof minor === 'number' ? minorToDecimal(minor) : null);

/**
 * The optional amounts don't occur in every kind of input. The cumulative base must be stated,
 * even if only as null, because its absence changes how the result is marked.
 */
interface Amounts {
  cumulativeBaseMinor: number | null;
  extraPaymentsMinor?: number | null;
  carriedExtrasMinor?: number | null;
  exemptExtrasMinor?: number | null;
}

/**
 * Adds the lira amounts beside the kuruş fields, which stay in the object. Callers add their own
 * gross, since its field differs from kind to kind.
 */
const payrollOptions = <Input extends Amounts>(input: Input) => ({
  ...input,
  cumulativeBase: lira(input.cumulativeBaseMinor),
  extraPayments: lira(input.extraPaymentsMinor),
  carriedExtras: lira(input.carriedExtrasMinor),
  exemptExtras: lira(input.exemptExtrasMinor),
});

/**
 * Replaces only the parameters, by those the ledger returns with ids; the figures stay as they
 * are.
 */
const withIds = <Result extends ParameterUseSummary>(ledger: PayrollLedger, result: Result) => ({
  ...result,
  parameters: ledger.withIds(result.parameters),
});

export interface ComputedRecord<Result = unknown> {
  /** As it is sent and stored. */
  result: Result;
  /**
   * Not always a month: the yearly kind gives a year as text, severance the exit date and labor
   * claims the date they are reckoned to.
   */
  period: string;
  /**
   * Null when the figure it is taken from has no value.
   */
  headline: Decimal | null;
  /** By their names, those that tell whether the result is still the same. */
  amounts: Readonly<Record<string, Figure>>;
  /** With any, it can't be saved. */
  errors: readonly string[];
  /**
   * Holds the figures before they are turned into their sent form. For net to gross it is the
   * payroll that was found, not the whole result.
   */
  summary: ParameterUseSummary;
}

function recordOf<Result extends ParameterUseSummary>(
  ledger: PayrollLedger,
  result: Result,
  journal: JournalEntryProposal[],
  facts: Pick<ComputedRecord, 'period' | 'headline' | 'amounts' | 'errors'>,
) {
  // The ids are added before the figures are converted, so the stored result and the summary name
  // the same parameters.
  const summary = withIds(ledger, result);
  return { result: { ...figuresToDto(summary), journal }, summary, ...facts };
}

export function computeGrossToNet(ledger: PayrollLedger, input: InputOfKind<'brut_net'>) {
  const exact = calculatePayroll(ledger.set, {
    ...payrollOptions(input),
    gross: minorToDecimal(input.grossMinor),
  });
  // A missing cumulative base doesn't stop the calculation; it only marks the result. The marking
  // comes before recordOf, so the journal, the headline and the amounts all come from the marked
  // figures.
  const result = lacksCumulative(input.period, input.cumulativeBaseMinor, input.exemptWork)
    ? markMissingCumulative(exact)
    : exact;
  return recordOf(ledger, result, bordroBrutNetYevmiyesi(result), {
    period: input.period,
    headline: result.net.value,
    amounts: { 'net ücret': result.net, 'işveren maliyeti': result.employerCost },
    errors: result.errors,
  });
}

export function computeNetToGross(ledger: PayrollLedger, input: InputOfKind<'net_brut'>) {
  // The search returns the gross, the net it achieves and the payroll that belongs to them.
  const found = netToGross(ledger.set, minorToDecimal(input.targetNetMinor), payrollOptions(input));
  const assumed = lacksCumulative(input.period, input.cumulativeBaseMinor, input.exemptWork);
  const payroll = withIds(
    ledger,
    assumed ? markMissingCumulative(found.payroll, { isWageFound: true }) : found.payroll,
  );
  // Gross and achieved net stand beside the payroll, so marking the payroll doesn't reach them.
  // They get the same note here, or they would look certain next to estimated figures.
  const sureAs = (figure: Figure) => (assumed ? asEstimated(figure, MISSING_CUMULATIVE_NOTE) : figure);
  const [gross, achievedNet] = [sureAs(found.gross), sureAs(found.achievedNet)];
  // Put together without recordOf, because the summary, with its parameters and errors, is the
  // nested payroll here, while the result wraps it.
  const result = {
    ...figuresToDto({ ...found, gross, achievedNet, payroll }),
    journal: bordroBrutNetYevmiyesi(payroll),
  };
  return {
    result,
    summary: payroll,
    period: input.period,
    headline: gross.value,
    amounts: { 'brüt ücret': gross, 'işveren maliyeti': payroll.employerCost },
    errors: payroll.errors,
  };
}

export function computeYearly(ledger: PayrollLedger, input: InputOfKind<'yillik'>) {
  // Bonuses become one entry for each month, in their order: 0 and 500000 kuruş give extra
  // payments of 0 and 5000 lira. Without bonuses no months are passed. The raise is a rate, so it
  // is not converted from kuruş, and null stays null.
  const result = calculatePayrollYear(ledger.set, {
    ...payrollOptions(input),
    gross: minorToDecimal(input.grossMinor),
    raiseRate: input.raiseRate === null ? null : D(input.raiseRate),
    months: input.bonusesMinor?.map((bonus) => ({ extraPayments: lira(bonus) })),
  });
  return recordOf(ledger, result, bordroYillikYevmiyesi(result), {
    period: String(input.year),
    headline: result.totals.net.value,
    amounts: { 'toplam net': result.totals.net, 'toplam işveren maliyeti': result.totals.employerCost },
    errors: result.errors,
  });
}

/**
 * Uses lira for the gross, unlike the single calculations, because a staff row may still lack it.
 * Such a row reaches the calculator with null.
 */
export const bulkRowOf = (row: StaffRow): BulkRow => ({
  ...payrollOptions(row),
  gross: lira(row.grossMinor),
});

export function computeBulk(ledger: PayrollLedger, { period, rows }: InputOfKind<'toplu'>) {
  const result = calculateBulkPayroll(ledger.set, period, rows.map(bulkRowOf));
  // One failed row is enough to keep the whole payroll from being saved. With 10 rows of which 2
  // failed only the second message appears; if all 10 failed, both do.
  const errors = [
    !result.computedCount && 'Toplu bordroda hesaplanabilen satır yok.',
    result.failedCount > 0 &&
      `${formatInteger(result.failedCount)} satır hesaplanamadı; önce eksik parametreleri ekleyin veya satırları düzeltin.`,
  ].filter((error) => error !== false);
  return recordOf(ledger, result, bordroTopluYevmiyesi(result), {
    period,
    headline: result.totals.net.value,
    amounts: { 'toplam net': result.totals.net, 'toplam işveren maliyeti': result.totals.employerCost },
    errors,
  });
}

export function computeSeverance(ledger: PayrollLedger, input: InputOfKind<'kidem_ihbar'>) {
  const result = calculateSeverance(ledger.set, {
    ...payrollOptions(input),
    dressedGross: minorToDecimal(input.dressedGrossMinor),
  });
  const { severance, notice, totals } = result;
  // The calculator may report no error though neither payment could be worked out. The record then
  // gets an error of its own below, so that it can't be saved; one available payment is enough to
  // avoid this.
  const nothing = !result.errors.length && !severance.available && !notice.available;
  // The headline is the total gross and falls back on the gross of the notice pay when the total
  // has no value.
  return recordOf(ledger, result, kidemIhbarYevmiyesi(result), {
    period: input.exitDate,
    headline: totals.gross.value ?? notice.gross.value,
    amounts: {
      'brüt kıdem tazminatı': severance.gross,
      'net kıdem tazminatı': severance.net,
      'brüt ihbar tazminatı': notice.gross,
      'net ihbar tazminatı': notice.net,
    },
    errors: nothing
      ? ['Kıdem ve ihbar tazminatı hesaplanamadı; eksik parametreleri Parametreler defterine ekleyin.']
      : result.errors,
  });
}

export function computeIncentives(ledger: PayrollLedger, input: InputOfKind<'tesvik'>) {
  const result = calculateSgkIncentives(ledger.set, {
    ...input,
    earnings: minorToDecimal(input.earningsMinor),
  });
  // The amounts are keyed by the name of each item, so names must differ within a result; of two
  // alike only the last would be kept. The headline is the point reduction, not a sum of the
  // items.
  return recordOf(ledger, result, sgkTesvikYevmiyesi(result), {
    period: input.period,
    headline: result.pointReduction.value,
    amounts: Object.fromEntries(result.items.map(({ name, withPoints }) => [name, withPoints])),
    errors: result.errors,
  });
}

export function computeLaborClaims(
  ledger: PayrollLedger,
  { severance, interest, ...input }: InputOfKind<'iscilik'>,
) {
  // Severance and interest are taken out of the input because they hold values of their own to
  // convert. When one of them is not given it is passed on as it came, and an unknown interest
  // rate stays null instead of becoming 0.
  const result = calculateLaborClaims(ledger.set, {
    ...input,
    monthlyGross: minorToDecimal(input.monthlyGrossMinor),
    severance: severance && { ...severance, dressedGross: minorToDecimal(severance.dressedGrossMinor) },
    interest: interest && {
      ...interest,
      annualRate: interest.annualRate === null ? null : D(interest.annualRate),
    },
  });
  return recordOf(ledger, result, iscilikAlacaklariYevmiyesi(result), {
    period: input.asOf,
    headline: result.grandTotal.value,
    amounts: { 'genel toplam': result.grandTotal },
    errors: result.errors,
  });
}

export function computeRecord(ledger: PayrollLedger, { kind, input }: PayrollCalculation): ComputedRecord {
  // Each case narrows the input to the form that belongs to its kind. There is no default, so
  // under strict checking a kind added to the union fails to compile until it gets a case here.
  switch (kind) {
    case 'brut_net':
      return computeGrossToNet(ledger, input);
    case 'net_brut':
      return computeNetToGross(ledger, input);
    case 'yillik':
      return computeYearly(ledger, input);
    case 'toplu':
      return computeBulk(ledger, input);
    case 'kidem_ihbar':
      return computeSeverance(ledger, input);
    case 'tesvik':
      return computeIncentives(ledger, input);
    case 'iscilik':
      return computeLaborClaims(ledger, input);
  }
}
