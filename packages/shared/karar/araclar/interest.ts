// Simple and compound interest on a principal.

import { DAY_BASES, RATE_PERIOD_LABELS } from '../../banka/kredi/terms.ts';
import { type Decimal, ONE, toMoney } from '../../money/decimal.ts';
import { formatInteger, formatMoney } from '../../text/display.ts';
import { capitalized } from '../../text/folding.ts';
import { applyStopaj, NO_STOPAJ_RATE, resolveStopaj } from '../faiz/stopaj.ts';
import { effectiveAnnualRate, growthFactor } from '../faiz/time-value.ts';
import {
  ANNUALIZATION_DAYS,
  HESAP_MAX_DAYS,
  HESAP_MAX_PERIODS,
  MONTHS_IN_YEAR,
  TERM_UNIT_LABELS,
} from '../hesap/constants.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  addTable,
  column,
  echo,
  failed,
  figureWriter,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  moneyCell,
  moneyText,
  newOutput,
  percentText,
  pushSeries,
  quantityText,
  rateText,
} from '../hesap/output.ts';
import { readMoney, readQuantity, readRate } from '../hesap/readers.ts';
import { compoundingTable } from './effective-rate.ts';

type DepositInput = HesapInputs['basit_faiz' | 'bilesik_faiz'];

const SOURCES = [inputSource('faiz', 'Girilen anapara, oran ve süre')];
/**
 * Months covered by one unit of the rate. Dividing 12 by it gives the factor to a yearly rate: 12
 * for a monthly rate, 1 for a yearly one.
 */
const MONTHS_OF_RATE = { aylik: 1, yillik: MONTHS_IN_YEAR } as const;
/**
 * Days have no entry, so simple interest handles a term in days before it looks here.
 */
const MONTHS_OF_TERM = { ay: 1, yil: MONTHS_IN_YEAR } as const;

/**
 * Reads the fields both tools share and echoes them once they are usable. Null means a needed
 * field is missing. A term over the limit pushes an error but still returns a deposit, so callers
 * must test errors as well as the result.
 */
function readDeposit(
  out: HesapOutput,
  env: HesapEnv,
  errors: string[],
  input: DepositInput,
  termLabel: string,
) {
  const principal = readMoney(errors, input.principalMinor, 'Anapara', { positive: true });
  const rate = readRate(errors, input.rate, 'Faiz oranı');
  const term = readQuantity(errors, input.term, termLabel, { positive: true });
  const unit = TERM_UNIT_LABELS[input.termUnit];
  // The cap depends on the unit, since a term in days runs to far larger numbers than one in
  // months or years.
  const longest = input.termUnit === 'gun' ? HESAP_MAX_DAYS.value : HESAP_MAX_PERIODS.value;
  if (term?.greaterThan(longest))
    errors.push(`${termLabel} en fazla ${formatInteger(longest)} ${unit} olabilir.`);
  // Runs before the null check so that stopaj errors are shown together with the others; the term
  // may still be null here.
  const stopaj = resolveStopaj(out, env, errors, input.stopaj, {
    currency: input.currency,
    term,
    unit: input.termUnit,
  });
  if (!principal || !rate || !term) return null;
  echo(out, {
    Anapara: formatMoney(principal, input.currency),
    'Faiz oranı': `${RATE_PERIOD_LABELS[input.rateUnit]} ${rateText(rate)}`,
    [termLabel]: `${quantityText(term)} ${unit}`,
    Stopaj: stopaj.label,
  });
  // The yearly rate is nominal, a plain multiple without compounding: 3% a month becomes 36%.
  return {
    principal,
    rate,
    term,
    stopaj,
    yearly: rate.times(MONTHS_IN_YEAR / MONTHS_OF_RATE[input.rateUnit]),
  };
}

/**
 * Interest grows in proportion to the term and earns none itself. The gross figure comes first,
 * then applyStopaj works from it, and the end total is principal plus net.
 */
export function simpleInterestTool(input: HesapInputs['basit_faiz'], env: HesapEnv): HesapOutput {
  const out = newOutput('basit_faiz', env);
  const errors: string[] = [];
  const deposit = readDeposit(out, env, errors, input, 'Süre');
  if (!deposit || errors.length) return failed(out, errors);

  const { principal, yearly, term, stopaj } = deposit;
  const { currency, termUnit } = input;
  const money = moneyText(currency);
  // How many term units make a year: the day basis for days, 12 for months, 1 for years.
  const unitsInYear =
    termUnit === 'gun'
      ? (input.dayBasis ?? ANNUALIZATION_DAYS.value)
      : MONTHS_IN_YEAR / MONTHS_OF_TERM[termUnit];
  // Kept as a function because the notes below run it again with other day bases. 10,000 at 36%
  // for 30 days gives 295.89 on 365 and 300.00 on 360. The multiplications come before the single
  // division, and rounding is last.
  const interestOn = (units: number) => toMoney(principal.times(yearly).times(term).div(units));
  const gross = interestOn(unitsInYear);
  figureWriter(out, currency, SOURCES).money('brutFaiz', 'Brüt faiz', gross, 'Anapara × oran × süre.');
  if (input.rateUnit === 'aylik')
    out.steps.push(`Yıllık oran = ${rateText(deposit.rate)} × 12 = ${rateText(yearly)}`);
  out.steps.push(
    `Faiz = ${money(principal)} × ${rateText(yearly)} × ${quantityText(term)} ÷ ${unitsInYear} = ${money(gross)}`,
  );
  const { net } = applyStopaj(out, gross, stopaj, currency, SOURCES);
  // Without a net amount the figure carries the name of the missing rate in place of a total.
  figureWriter(out, currency, [...SOURCES, ...stopaj.sources]).money(
    'vadeSonu',
    'Vade sonu toplam',
    net?.plus(principal) ?? stopaj.missingName ?? NO_STOPAJ_RATE,
    'Anapara + net faiz.',
  );
  if (termUnit === 'gun') {
    echo(out, { 'Gün esası': String(unitsInYear) });
    // Shows what the other day bases would give. The basis already used is skipped, as it would
    // repeat the main result.
    for (const basis of DAY_BASES.value)
      if (basis !== unitsInYear)
        out.notes.push(`Aynı hesap ${basis} gün esasıyla ${money(interestOn(basis))} brüt faiz verir.`);
  }
  out.headlineKey = 'brutFaiz';
  return out;
}

/**
 * Turns the rate and the term into a rate per compounding and a number of compoundings, then
 * raises one by the other. The figures, the steps and the table share periodRate and timesIn, so
 * they must change together.
 */
export function compoundInterestTool(input: HesapInputs['bilesik_faiz'], env: HesapEnv): HesapOutput {
  const out = newOutput('bilesik_faiz', env);
  const errors: string[] = [];
  const deposit = readDeposit(out, env, errors, input, 'Vade');
  // Optional, and allowed to be negative for falling prices. It is read before the failure check
  // so that its error appears with those of the deposit.
  const inflation = readRate(errors, input.inflation, 'Enflasyon', { required: false, signed: true });
  if (!deposit || errors.length) return failed(out, errors);

  const { principal, rate, yearly, term, stopaj } = deposit;
  const { currency, termUnit, compoundingsPerYear: chosen } = input;
  const money = moneyText(currency);
  echo(out, {
    Kapitalizasyon: chosen ? `Yılda ${chosen} kez` : 'Her vade biriminde',
    Enflasyon: inflation && percentText(inflation),
  });
  // Without a frequency the rate compounds once in its own unit, which is its effective conversion to any other.
  const perYear = chosen ?? MONTHS_IN_YEAR / MONTHS_OF_RATE[input.rateUnit];
  // A chosen frequency splits the nominal yearly rate evenly: 36% compounded 4 times a year is 9%
  // each time.
  const periodRate = chosen ? yearly.div(chosen) : rate;
  // Number of compoundings in a term, which may be a fraction. 18 months at 4 a year is 18 × 4 × 1
  // ÷ 12 = 6, so 10,000 at 9% grows to 10,000 × 1.09^6 = 16,771.00.
  const timesIn = (units: Decimal) => units.times(perYear * MONTHS_OF_TERM[termUnit]).div(MONTHS_IN_YEAR);
  const value = toMoney(principal.times(growthFactor(periodRate, timesIn(term))));
  const effective = effectiveAnnualRate(yearly, perYear);

  const add = figureWriter(out, currency, SOURCES);
  add.money('vadeSonu', 'Vade sonu değer', value, 'Brüt birikim.');
  add.money('brutFaiz', 'Brüt faiz', value.minus(principal));
  add.percent('efektifYillik', 'Efektif yıllık oran', effective);
  out.steps.push(
    `Vade sonu değer = ${money(principal)} × (1 + ${rateText(periodRate)})^${quantityText(timesIn(term))} = ${money(value)}`,
    `Efektif yıllık oran = (1 + ${rateText(periodRate)})^${perYear} − 1 = ${percentText(effective)}`,
  );
  const { net } = applyStopaj(out, value.minus(principal), stopaj, currency, SOURCES);
  // A stopaj of zero would only repeat the gross total, so the figure is left out. A missing rate
  // is not zero: the optional chain gives undefined, and the figure appears with the name of what
  // is missing.
  if (!stopaj.rate?.isZero())
    figureWriter(out, currency, [...SOURCES, ...stopaj.sources]).money(
      'netVadeSonu',
      'Net vade sonu toplam',
      net?.plus(principal) ?? stopaj.missingName ?? NO_STOPAJ_RATE,
      'Stopaj vade sonunda bir kez kesilir.',
    );
  // Zero inflation still passes this test, being a Decimal object, and shows a real value equal to
  // the gross one.
  if (inflation) {
    // Divided once, with no power of the term, so the inflation entered is taken as the price rise
    // over the whole term.
    const real = value.div(inflation.plus(1));
    add.money('reelDeger', 'Reel değer', real, 'Brüt vade sonu değerin bugünkü alım gücü.');
    out.steps.push(`Reel değer = ${money(value)} ÷ (1 + ${percentText(inflation)}) = ${money(real)}`);
  }

  // Growth over one term unit, which need not hold a whole compounding: one month at 4 a year is a
  // third of one.
  const unitFactor = growthFactor(periodRate, timesIn(ONE));
  // A term of 2.5 is rounded up to 3, which gives rows 0 to 3, row 0 being the bare principal.
  const last = term.ceil().toNumber();
  const rows = Array.from({ length: last + 1 }, (_, period) => {
    // The last row takes the computed end value instead of a power, so the table ends on the same
    // amount as the headline even when the term is not whole.
    const balance = period === last ? value : principal.times(unitFactor.pow(period));
    return { period, interest: moneyCell(balance.minus(principal)), balance: moneyCell(balance) };
  });
  pushSeries(out, rows, capitalized(TERM_UNIT_LABELS[termUnit]), currency, 'Dönem dönem birikim', [
    column('interest', 'Birikmiş faiz'),
    column('balance', 'Bakiye'),
  ]);
  if (!term.isInteger()) out.notes.push('Tablonun son satırı tam bir dönem değildir; vade sonunu gösterir.');
  // The comparison of frequencies is added only when the user chose one.
  if (chosen) addTable(out, compoundingTable(yearly));
  out.headlineKey = 'vadeSonu';
  return out;
}
