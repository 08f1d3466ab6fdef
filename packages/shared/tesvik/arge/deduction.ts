// The R&D or design deduction of one period (Law 5746, art. 3).
import { combineDiff, combineSum } from '../../money/combine.ts';
import { type Decimal, ONE, toMoney } from '../../money/decimal.ts';
import { type Figure, type FigureStatus, figure, missing, STATUS_RANK } from '../../money/figure.ts';
import { fromMinor, minorToDecimal } from '../../money/minor.ts';
import { settledFigure } from '../../money/settled.ts';
import { src } from '../../money/source-ref.ts';
import { lawDayOf } from '../../parametre/tax-year.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import type { KurumTuru } from '../../vergi/corporation-kinds.ts';
import { tlMetni, yuzdeMetni } from '../../vergi/hesap/texts.ts';
import { matrahOf } from '../../vergi/kurumlar/bases.ts';
import { type KurumlarGirdisi, kazancOf } from '../../vergi/kurumlar/kurumlar.ts';
import { evaluateIndicator, type Indicator, type IndicatorRow } from './indicators.ts';
import {
  ARGE_IND_PARAMETERS,
  missingParameterNote,
  type ParameterReading,
  rateFigure,
  readArgeIndParam,
  UNVERIFIED_NOTE,
} from './parameters.ts';
import type { ArgeMergerKind, ArgePeriodKind } from './records.ts';

/**
 * Amounts are in minor units; `corporateTaxInput` turns them into decimals before they reach the
 * tax calculation.
 */
export interface TaxInput {
  kurumTuru: KurumTuru;
  ticariBilancoKariMinor: number;
  kkegMinor: number;
  dusulebilirMinor: number;
  dusulemezMinor: number;
  gecmisZararMinor: number;
}

export interface DeductionPeriod {
  fiscalYear: number;
  periodKind: ArgePeriodKind;
  /**
   * Null means that nothing was typed, which isn't a profit of zero. The field is ignored where
   * `taxInput` is given.
   */
  profitMinor: number | null;
  taxInput: TaxInput | null;
  /**
   * A new centre, like a `mergerKind` other than `yok`, demands both `priorSpendManualMinor` and
   * `specialCaseBasis` before an added deduction is worked out.
   */
  newCenter: boolean;
  mergerKind: ArgeMergerKind;
  specialCaseBasis: string | null;
  priorSpendManualMinor: number | null;
}

export interface OtherColumn {
  label: string;
  used: Decimal;
  /** As they stood in its period; none in a result that an earlier version of the program stored. */
  earnings: Decimal | null;
}

/** What technopark, patents, exported services and capital in startups take off the same earnings: the deduction has only what they leave. */
export interface ExemptIncome {
  amount: Decimal;
  /** The earnings certainly still hold it. Whoever typed them may have taken it off. */
  isLeftIn: boolean;
}

export interface DeductionInputs {
  period: DeductionPeriod;
  /** On which the period's legal values are read. */
  lawDay: string;
  base: Figure;
  /** The part of the base spent in R&D or design centres; none when no project runs in one. */
  centerBase: Figure | null;
  /** What the centres spent in the year before. */
  priorSpend: Figure;
  carryIn: Figure;
  /** The carried amount stems from an earlier year, which the law then revalues. */
  carryInRevalued: boolean;
  /** What the other column has used of the same earnings. */
  otherColumn?: OtherColumn | null;
  exemptIncome?: ExemptIncome | null;
  /** Why the typed earnings may be those of a part of the days. */
  earningsGap?: string | null;
  indicators: readonly Indicator[];
  set: ParameterSet;
}

export const corporateTaxInput = (year: number, tax: TaxInput): KurumlarGirdisi => ({
  yil: year,
  degerGunu: lawDayOf(year),
  kurumTuru: tax.kurumTuru,
  ticariBilancoKari: minorToDecimal(tax.ticariBilancoKariMinor),
  kkeg: minorToDecimal(tax.kkegMinor),
  asgaridenDusulebilirIstisnalar: minorToDecimal(tax.dusulebilirMinor),
  asgaridenDusulemeyenIstisnalar: minorToDecimal(tax.dusulemezMinor),
  gecmisYilZararlari: minorToDecimal(tax.gecmisZararMinor),
});

const worse = (a: FigureStatus, b: FigureStatus) => (STATUS_RANK[a] >= STATUS_RANK[b] ? a : b);

/** An amount times a legal rate. An unapproved rate makes the result an estimate. */
function rated(amount: Figure, reading: ParameterReading, date: string, factor = reading.value): Figure {
  // Gathered up front so that a missing result still names the amount's sources and the
  // parameter's.
  const sources = [...amount.sources, reading.source];
  if (!amount.value) return missing(amount.note ?? '', sources, amount.missing, 'para');
  if (!factor) return missing(missingParameterNote(reading, date), sources, [reading.code], 'para');
  // The note and the missing parts of the amount travel on with the product, and its status can't
  // improve on that of the amount. An explicit `factor` changes the multiplication alone: whether
  // the rate is verified still comes from `reading`.
  return figure(toMoney(amount.value.times(factor)), sources, {
    unit: 'para',
    status: worse(amount.status, reading.unverified ? 'tahmini' : 'kesin'),
    note: amount.note ?? (reading.unverified ? UNVERIFIED_NOTE : undefined),
    missing: amount.missing,
  });
}

const exactly = (amount: Decimal | number, note: string) => figure(amount, [], { unit: 'para', note });

/**
 * Works from the spending to the carry-over: base times rate, plus the added deduction, plus what
 * was carried in, limited by the earnings, with the rest carried on. `steps` tells the calculation
 * in sentences, in the order in which the calls run, so moving a call can also move its sentence.
 */
export function computeDeduction(inputs: DeductionInputs) {
  const { period, lawDay: date, base, carryIn, carryInRevalued, set } = inputs;
  const readings: ParameterReading[] = [];
  const steps: string[] = [];
  // Notes what was read as it reads, so a parameter that no branch asks for doesn't show up in
  // `readings`.
  const read = (code: string) => {
    const reading = readArgeIndParam(set, code, date);
    readings.push(reading);
    return reading;
  };

  const deductionRate = read(ARGE_IND_PARAMETERS.deduction);
  const baseDeduction = rated(base, deductionRate, date);
  steps.push(
    `İndirim = indirime esas harcama ${tlMetni(base.value)} × ${yuzdeMetni(deductionRate.value)} = ${tlMetni(baseDeduction.value)}.`,
  );
  const leastRise = inputs.indicators.length ? read(ARGE_IND_PARAMETERS.indicatorRise) : null;
  const indicators = inputs.indicators.map((one) => evaluateIndicator(one, leastRise?.value ?? null));
  const judged = addedDeduction(inputs, indicators, read, steps);
  // The limit helps decide whether an indicator counts as met, so its unverified state has to
  // reach the amount, although the limit isn't a factor in it.
  const added = leastRise?.unverified ? asEstimate(judged) : judged;
  // Without a base deduction that missing figure itself is the entitlement, so an added amount
  // can't pass for the whole.
  const entitlement = baseDeduction.value ? sumOf([baseDeduction, added], 'İndirim hakkı') : baseDeduction;
  steps.push(
    `Dönemin indirim hakkı = ${tlMetni(baseDeduction.value)} + ilave indirim ${tlMetni(added.value)} = ${tlMetni(entitlement.value)}.`,
  );

  // The two functions take the same arguments. A `gecici` period gets the provisional estimate,
  // other kinds the yearly rate.
  const revalued = (period.periodKind === 'gecici' ? provisionalCarryIn : revaluedCarryIn)(
    carryIn,
    carryInRevalued,
    { read, date, steps },
  );
  const available = sumOf([revalued, entitlement], 'Kullanılabilir indirim');
  const earnings = earningsOf(period);
  const left = earningsLeft(earnings, inputs.otherColumn ?? null, steps);
  // The last sum leaves out the added deduction, so that `usedOf` can tell whether the earnings
  // run out even without it.
  const used = usedOf(available, left, sumOf([revalued, baseDeduction], 'Kullanılabilir indirim'));
  const exemptionGap = exemptionGapOf(inputs.exemptIncome ?? null, left, used);
  // More was available than the earnings could take, so larger earnings would change the result.
  // In that case `earningsGap` matters; otherwise it is withheld.
  const isCapped = left.value && available.value?.greaterThan(left.value);
  // The exemption gap goes into the used amount just where the earnings certainly still hold the
  // exempt income. In the other case it is merely returned beside it.
  const totalUsed = settledFigure(
    inputs.exemptIncome?.isLeftIn ? settledFigure(used, exemptionGap) : used,
    isCapped ? inputs.earningsGap : null,
  );
  // With 1,000 available and 700 used, 300 go on to the next period.
  const carryOut = told(combineDiff(available, totalUsed, 'para', 'Sonraki döneme devreden indirim'), [
    available,
    totalUsed,
  ]);
  steps.push(
    `Kullanılabilir indirim = devreden ${tlMetni(revalued.value)} + dönemin hakkı ${tlMetni(entitlement.value)} = ${tlMetni(available.value)}.`,
    `Kullanılan indirim, indirim öncesi kazançla (${tlMetni(left.value)}) sınırlıdır: ${tlMetni(totalUsed.value)}.`,
    `Sonraki döneme devreden = ${tlMetni(available.value)} − ${tlMetni(totalUsed.value)} = ${tlMetni(carryOut.value)}.`,
  );
  // `carryIn` is the amount as it came in and `carryInRevalued` what became of it; the sums above
  // use the latter.
  return {
    deduction: {
      rate: rateFigure(deductionRate, date, deductionRate.label),
      base,
      baseDeduction,
      added,
      entitlement,
      carryIn,
      carryInRevalued: revalued,
      available,
      earnings,
      carryOut,
    },
    totalUsed,
    exemptionGap,
    indicators,
    readings,
    steps,
  };
}

/** What an unapproved limit has decided is no more than an estimate. */
const asEstimate = (amount: Figure): Figure =>
  amount.value?.greaterThan(0) && amount.status === 'kesin'
    ? { ...amount, status: 'tahmini', note: UNVERIFIED_NOTE }
    : amount;

type Read = (code: string) => ParameterReading;

/** A centre also deducts a share of what it spent beyond the year before, once an indicator has risen enough. */
function addedDeduction(
  inputs: DeductionInputs,
  indicators: readonly IndicatorRow[],
  read: Read,
  steps: string[],
): Figure {
  // Two kinds of refusal leave this function and aren't interchangeable: `none` is a known zero
  // with its reason, `unknown` a missing figure that names what is lacking. Both write their
  // reason into `steps`.
  const { period, centerBase } = inputs;
  const none = (note: string) => {
    steps.push(`İlave indirim yok: ${note}`);
    return exactly(0, note);
  };
  const unknown = (note: string, name: string) => {
    steps.push(`İlave indirim hesaplanamadı: ${note}`);
    return missing(note, [], [name], 'para');
  };
  if (!centerBase) return none('Bu kolda bir merkezde yürütülen proje harcaması yok.');
  if (period.periodKind === 'gecici') return none('İlave indirim yıl sonunda, yıllık dönemde hesaplanır.');

  // Tests just that both entries exist; the amount subtracted below is still `inputs.priorSpend`.
  const special = period.newCenter || period.mergerKind !== 'yok';
  if (special && (period.priorSpendManualMinor === null || !period.specialCaseBasis))
    return unknown(
      'Yeni merkez, birleşme, bölünme ve devirde önceki yıl harcaması dayanağıyla birlikte elle yazılmalıdır.',
      'önceki yıl harcaması',
    );
  const rise = combineDiff(centerBase, inputs.priorSpend, 'para', 'Harcama artışı');
  if (!rise.value) {
    const lacking = centerBase.value ? inputs.priorSpend : centerBase;
    return unknown(lacking.note ?? 'Harcama artışı belli değil.', 'harcama artışı');
  }
  steps.push(
    `Merkez harcamasındaki artış = ${tlMetni(centerBase.value)} − önceki yıl ${tlMetni(inputs.priorSpend.value)} = ${tlMetni(rise.value)}.`,
  );
  // A fall or a standstill settles the matter unless the rise is `kismi`: −2,000 from incomplete
  // spending may still turn positive once the rest is entered, so the indicators are looked at
  // first.
  if (rise.value.lessThanOrEqualTo(0) && rise.status !== 'kismi')
    return none('Merkez harcaması önceki yıla göre artmadı.');

  // One indicator that is met is enough, and the first one found is named in the step.
  const met = indicators.find(({ state }) => state === 'saglandi');
  if (!met) {
    // If one of two indicators failed and the other can't be judged, the result stays unknown; if
    // both failed, it is a known zero. An empty list is unknown too, since nothing was compared.
    const open = indicators.filter(({ state }) => state !== 'saglanmadi');
    if (indicators.length && !open.length) return none('Hiçbir gösterge aranan artışa ulaşmadı.');
    return unknown(
      indicators.length
        ? `Gösterge değerlendirilemedi (${open.map(({ label }) => label).join(', ')}).`
        : rise.value.greaterThan(0)
          ? 'Harcama arttı, ancak artış göstergesi girilmemiş.'
          : 'Eksik harcamalar tamamlanınca artış çıkabilir; artış göstergesi de girilmemiş.',
      'artış göstergesi',
    );
  }
  const share = read(ARGE_IND_PARAMETERS.increase);
  // A `kismi` rise can be negative here. It counts as 0 but keeps its status, so −2,000 gives no
  // negative deduction and still shows that data is lacking.
  const counted = rise.value.lessThan(0) ? { ...rise, value: fromMinor(0) } : rise;
  const added = rated(counted, share, inputs.lawDay);
  steps.push(
    `"${met.label}" göstergesi şartı sağladı. İlave indirim = ${tlMetni(counted.value)} × ${yuzdeMetni(share.value)} = ${tlMetni(added.value)}.`,
  );
  return added;
}

interface Revaluation {
  read: Read;
  date: string;
  steps: string[];
}

/** Law 5746 art. 3/1 raises the carried amount by years; within the year that can only be an estimate. */
function provisionalCarryIn(carryIn: Figure, fromEarlierYear: boolean, { read, steps }: Revaluation): Figure {
  // A missing or zero amount, or one carried within the same year, goes back unchanged and without
  // a step.
  if (!carryIn.value || carryIn.value.isZero() || !fromEarlierYear) return carryIn;
  const rate = read(ARGE_IND_PARAMETERS.provisionalRevaluation);
  // With a rate of 0.1, 1,000 becomes 1,100; without a rate the factor is 1 and the amount stays
  // 1,000. The note and the step tell which of the two happened.
  const value = toMoney(carryIn.value.times(ONE.plus(rate.value ?? 0)));
  const note = rate.value
    ? 'Kanun devreden tutarı yıllık oranla artırır; geçici dönemde dönemin oranıyla tahmin edildi.'
    : 'Dönemin yeniden değerleme oranı henüz belli değil; devreden tutar artırılmadan alındı.';
  steps.push(
    rate.value
      ? `Önceki yıldan devreden = ${tlMetni(carryIn.value)} × (1 + geçici dönem yeniden değerleme oranı ${yuzdeMetni(rate.value)}) = ${tlMetni(value)} (tahmin).`
      : `Önceki yıldan devreden ${tlMetni(carryIn.value)}: ${note}`,
  );
  // Even a verified rate leaves an estimate here, and a note that came with the amount takes
  // precedence over the new one.
  return {
    ...carryIn,
    value,
    sources: [...carryIn.sources, rate.source],
    status: worse(carryIn.status, 'tahmini'),
    note: carryIn.note ?? note,
  };
}

/**
 * The yearly counterpart of `provisionalCarryIn`. With a verified rate the result keeps the
 * standing of the carried amount instead of turning into an estimate, and a lacking rate marks it
 * as `kismi`.
 */
function revaluedCarryIn(
  carryIn: Figure,
  fromEarlierYear: boolean,
  { read, date, steps }: Revaluation,
): Figure {
  if (!carryIn.value || carryIn.value.isZero()) return carryIn;
  if (!fromEarlierYear) {
    steps.push(`Aynı yılın önceki döneminden devreden ${tlMetni(carryIn.value)} yeniden değerlenmez.`);
    return carryIn;
  }
  const rate = read(ARGE_IND_PARAMETERS.revaluation);
  if (!rate.value) {
    // Left out, it would be lost to the next year as well.
    const note = `${missingParameterNote(rate, date)} Devreden tutar artırılmadan alındı.`;
    steps.push(`Önceki yıldan devreden ${tlMetni(carryIn.value)}: ${note}`);
    // The unraised amount still goes into the sums, but names the lacking rate among its missing
    // parts. The new note replaces the one that the amount had.
    return {
      ...carryIn,
      sources: [...carryIn.sources, rate.source],
      status: worse(carryIn.status, 'kismi'),
      missing: [...(carryIn.missing ?? []), rate.code],
      note,
    };
  }
  // The factor is 1 + rate: 1,000 at 0.25 gives 1,250. Without an explicit factor `rated` would
  // return the raise alone, 250.
  const revalued = rated(carryIn, rate, date, ONE.plus(rate.value));
  steps.push(
    `Önceki yıldan devreden = ${tlMetni(carryIn.value)} × (1 + yeniden değerleme oranı ${yuzdeMetni(rate.value)}) = ${tlMetni(revalued.value)}.`,
  );
  return revalued;
}

/**
 * A full tax input wins over a typed profit and is run through the corporate tax calculation to
 * get the earnings. A typed profit of 0 is an answer; null is a gap and gives a missing figure.
 */
export function earningsOf({
  fiscalYear,
  profitMinor,
  taxInput,
}: Pick<DeductionPeriod, 'fiscalYear' | 'profitMinor' | 'taxInput'>): Figure {
  if (taxInput)
    return figure(
      matrahOf(kazancOf(corporateTaxInput(fiscalYear, taxInput))),
      [src('girdi', 'kurumlar', 'Kurumlar vergisi girdisi')],
      { unit: 'para' },
    );
  if (profitMinor === null)
    return missing('İndirim öncesi kazanç girilmemiş.', [], ['indirim öncesi kazanç'], 'para');
  return figure(minorToDecimal(profitMinor), [src('girdi', 'kazanc', 'İndirim öncesi kazanç')], {
    unit: 'para',
  });
}

/**
 * Both columns deduct from the same earnings. Whoever typed only what the other had left keeps that amount: the larger
 * of the two is what there was to share.
 */
function earningsLeft(earnings: Figure, other: OtherColumn | null, steps: string[]): Figure {
  if (!earnings.value || !other || other.used.isZero()) return earnings;
  // Say the other column used 300 of earnings of 1,000. Typed as 1,000 here, 700 are left. Typed
  // as 700, the whole is still 1,000 and the rest 700, so the typed amount stands; a plain
  // subtraction would take the 300 off twice and leave 400. If the other column's earnings are
  // null, the typed amount is taken as the whole.
  const whole = other.earnings?.greaterThan(earnings.value) ? other.earnings : earnings.value;
  const rest = whole.minus(other.used);
  if (rest.greaterThanOrEqualTo(earnings.value)) return earnings;
  // Stops at zero where the other column used more than the whole.
  const value = rest.greaterThan(0) ? rest : fromMinor(0);
  steps.push(
    `${other.label} aynı kazançtan ${tlMetni(other.used)} kullandı; bu kola ${tlMetni(value)} kaldı.`,
  );
  return { ...earnings, value };
}

/** Why a part of the deduction would be used up by income that isn't taxed anyway; none where enough is left beside it. */
function exemptionGapOf(exempt: ExemptIncome | null, earnings: Figure, used: Figure): string | null {
  if (!exempt || !earnings.value || !used.value) return null;
  // Earnings of 1,000 with 400 exempt leave 600. A deduction of 500 fits beside the exempt income
  // and gives null; one of 800 would eat 200 of it and gets a sentence.
  const left = earnings.value.minus(exempt.amount);
  const rest = left.greaterThan(0) ? left : fromMinor(0);
  if (used.value.lessThanOrEqualTo(rest)) return null;
  const [amount, remains] = [tlMetni(exempt.amount), tlMetni(rest)];
  // The first sentence tells the user to add the exemptions; the second is conditional, for
  // earnings that may already be net of them.
  return exempt.isLeftIn
    ? `Teknokent ve patent istisnası ile hizmet ihracatı ve yatırımcı indiriminden ${amount} vergi girdisindeki istisnalarda yok. Ekleyin: indirim yalnız kalan ${remains} kazançtan düşülür, gerisi sonraki yıla devreder.`
    : `Dönemde ${amount} teknokent ve patent istisnası ya da hizmet ihracatı ve yatırımcı indirimi var; "İndirim öncesi kazanç" bunlar düşüldükten sonraki tutar olmalıdır. Düşülmediyse indirime ${remains} kazanç kalır, gerisi sonraki yıla devreder.`;
}

/** An estimate tells why it is one. */
const told = (result: Figure, parts: readonly Figure[]): Figure =>
  result.status === 'tahmini'
    ? { ...result, note: parts.find(({ status }) => status === 'tahmini')?.note }
    : result;

/**
 * Adds up and, if the sum is an estimate, takes over the note of the first part that is one.
 */
const sumOf = (parts: readonly Figure[], label: string) => told(combineSum(parts, 'para', label), parts);

/** Earnings that the deduction uses up without the added one are used up for certain, whatever that comes to. */
function usedOf(available: Figure, earnings: Figure, withoutAdded: Figure): Figure {
  // Comes before the test for missing figures: with no earnings left the answer is 0, even if
  // nobody knows how much was available. Earnings without a value fall through to that test.
  if (earnings.value?.lessThanOrEqualTo(0))
    return exactly(0, 'Kullanılacak kazanç kalmadığı için bu dönemde indirim kullanılamaz.');
  if (!available.value || !earnings.value) {
    const lacking = earnings.value ? available : earnings;
    return missing(
      lacking.note ?? 'Kullanılan indirim hesaplanamadı.',
      lacking.sources,
      lacking.missing,
      'para',
    );
  }
  // Earnings of 500 against a `kesin` 600 without the added deduction: 500 are used whatever the
  // added part comes to, so an estimate there doesn't weaken this result.
  const isCertain =
    withoutAdded.status === 'kesin' && withoutAdded.value?.greaterThanOrEqualTo(earnings.value);
  // What is available fits into the earnings: 300 against 500 uses 300, with its own status and
  // note.
  if (!isCertain && earnings.value.greaterThanOrEqualTo(available.value)) return available;
  const basis = isCertain ? withoutAdded : available;
  // The earnings are the limit here, so they give the amount and their sources come first, while
  // status, note and missing parts come from `basis`.
  return { ...basis, value: earnings.value, sources: [...earnings.sources, ...basis.sources] };
}
