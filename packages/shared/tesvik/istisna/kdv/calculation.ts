// The building blocks of every exemption wizard, in the order in which they are called.
import { missingMoney, moneyFigure } from '../../../bordro/calculation.ts';
import { Decimal, ZERO } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import { mergeSources } from '../../../money/merge-sources.ts';
import { src } from '../../../money/source-ref.ts';
import { ParameterReader } from '../../../parametre/reader.ts';
import type { ParameterSet } from '../../../parametre/versions.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { formatTRY as tl } from '../../../text/display.ts';
import type { ComponentResult, Treatment } from './result.ts';
import { type ExemptionRateKind, rateCodeOf } from './vocabulary.ts';

/**
 * Shared state of one evaluation. Functions push into the three arrays in place and return nothing
 * for them, so the order of the calls is the order of the lines in the result, where finish puts
 * these same arrays.
 */
export interface WizardContext {
  reader: ParameterReader;
  steps: string[];
  warnings: string[];
  /** What the evaluator left unverified. */
  unverified: string[];
}

/**
 * Each evaluation needs its own context: a reused one would carry the steps and warnings of an
 * earlier transaction into the next result.
 */
export const begin = (set: ParameterSet): WizardContext => ({
  reader: new ParameterReader(set),
  steps: [],
  warnings: [],
  unverified: [],
});

export interface Rate {
  code: string;
  /** None when the ledger has no valid version. */
  value: Decimal | null;
}

/**
 * The code comes back even when no value is found for the date, so that the caller can name the
 * missing parameter.
 */
export function rateOf({ reader }: WizardContext, kind: ExemptionRateKind | undefined, date: string): Rate {
  const code = rateCodeOf(kind);
  return { code, value: reader.decimal(code, date) };
}

export interface ComponentInput<Kind extends string = string> {
  key: string;
  kind: Kind;
  label?: string | undefined;
  /** Without VAT. */
  amount: Decimal | null;
  rate?: ExemptionRateKind | undefined;
}

export interface Judgement {
  treatment: Treatment;
  reason: string;
}

/**
 * Judges each input before anything else, because the treatment decides whether VAT is worked out
 * at all. The result keeps the order and number of the inputs: a component without an amount stays
 * in, with a missing figure that carries its label.
 */
export function buildComponents<Kind extends string>(
  ctx: WizardContext,
  date: string,
  inputs: readonly ComponentInput<Kind>[],
  judge: (input: ComponentInput<Kind>) => Judgement,
  labelOf: (kind: Kind) => string,
): ComponentResult[] {
  return inputs.map((input) => {
    const { key, kind } = input;
    // With `||` a label of nothing but spaces also falls back to the kind's label; `??` would let
    // the blank through.
    const label = input.label?.trim() || labelOf(kind);
    const judgement = judge(input);
    // Null means not entered. An entered zero is a Decimal object, hence truthy, and stays a known
    // figure.
    const amount = input.amount
      ? moneyFigure(input.amount, [src('girdi', key, label)])
      : missingMoney(`"${label}" için KDV hariç bedel girilmedi.`, [label]);
    return { key, label, kind, ...judgement, amount, ...vatOf(ctx, date, input, label, judgement.treatment) };
  });
}

/**
 * A component still to be verified gets its VAT just like a taxable one; totals keeps the two
 * apart later.
 */
function vatOf(
  ctx: WizardContext,
  date: string,
  { key, amount, rate: rateKind }: ComponentInput,
  label: string,
  treatment: Treatment,
): Pick<ComponentResult, 'vat' | 'rateCode'> {
  if (treatment === 'istisna')
    return { vat: missingMoney('Bu bileşen için KDV hesaplanmıyor.'), rateCode: null };
  const { code, value: rate } = rateOf(ctx, rateKind, date);
  const unknown = (note: string, name: string) => ({ vat: missingMoney(note, [name]), rateCode: code });
  if (!amount) return unknown(`"${label}" bedeli girilmediği için KDV hesaplanamadı.`, label);
  if (!rate)
    return unknown(
      `${code} parametresinin ${formatDateTR(date)} tarihinde geçerli sürümü defterde yok; KDV hesaplanamadı.`,
      code,
    );
  // The rate is multiplied in as it stands, so it has to be a fraction: 1,000 at 0.2 gives 200.
  const sources = [ctx.reader.source(code, date), src('girdi', key, label, { amount })];
  return { vat: moneyFigure(amount.times(rate), sources), rateCode: code };
}

/** An empty group is a known zero; one unknown amount leaves its total unknown. */
function sumOf(figures: readonly Figure[], noteWhenMissing: string): Figure {
  if (figures.some(({ value }) => !value))
    return missingMoney(noteWhenMissing, [...new Set(figures.flatMap(({ missing = [] }) => missing))]);
  // The guard above has ruled out missing values, so `?? ZERO` merely satisfies the type checker.
  // Without that guard it would quietly count an unknown amount as nothing.
  const total = figures.reduce((sum, { value }) => sum.plus(value ?? ZERO), ZERO);
  return moneyFigure(total, mergeSources(figures.flatMap(({ sources }) => sources)));
}

/**
 * With 1,000 exempt, 500 taxable and 200 to be verified, the last two at 0.2, the calculated VAT
 * is 100 and the possible VAT 40. The 40 must stay out of the calculated VAT, which goes on into
 * the deduction.
 */
export function totals(components: readonly ComponentResult[]) {
  const group = (treatment: Treatment) => components.filter((component) => component.treatment === treatment);
  const [exempt, taxable, pending] = [group('istisna'), group('vergili'), group('dogrulanmali')];
  const amounts = (of: readonly ComponentResult[]) => of.map(({ amount }) => amount);
  const vats = (of: readonly ComponentResult[]) => of.map(({ vat }) => vat);
  return {
    exemptBase: sumOf(
      amounts(exempt),
      'İstisna bileşenlerden en az birinin bedeli girilmedi; toplam hesaplanamadı.',
    ),
    taxableBase: sumOf(
      amounts(taxable),
      'Vergili bileşenlerden en az birinin bedeli girilmedi; toplam hesaplanamadı.',
    ),
    pendingBase: sumOf(
      amounts(pending),
      'Doğrulanmalı bileşenlerden en az birinin bedeli girilmedi; toplam hesaplanamadı.',
    ),
    calculatedVat: sumOf(
      vats(taxable),
      "Vergili bileşenlerden en az birinin KDV'si hesaplanamadı (bedel ya da oran parametresi eksik).",
    ),
    possibleVat: sumOf(
      vats(pending),
      "Doğrulanmalı bileşenlerden en az birinin olası KDV'si hesaplanamadı (bedel ya da oran parametresi eksik).",
    ),
    counts: { istisna: exempt.length, vergili: taxable.length, dogrulanmali: pending.length },
  };
}
export type Totals = ReturnType<typeof totals>;

/** Input VAT and what else the month's return holds; none where the user typed nothing. */
export interface VatBlock {
  loadedDirect: Decimal | null;
  /** The transaction's share of the VAT on general expenses. */
  loadedShared: Decimal | null;
  /** Calculated on the month's other transactions. */
  otherCalculatedVat: Decimal | null;
  /** Nothing carried in counts as zero. */
  carriedIn: Decimal | null;
}

export interface VatFlow {
  loaded: Figure;
  deductible: Figure;
  carryForward: Figure;
}

function loadedVat({ loadedDirect, loadedShared }: VatBlock): Figure {
  // A typed zero passes this filter and counts as given. One known part is enough for a sum, with
  // a note that the other is lacking; the figure is missing when both are null.
  const given = [loadedDirect, loadedShared].filter((part) => part !== null);
  if (!given.length)
    return missingMoney('Yüklenilen KDV girilmedi; indirim ve devreden KDV hesaplanamadı.', [
      'yüklenilen KDV',
    ]);
  return moneyFigure(
    Decimal.sum(...given),
    [src('girdi', 'yuklenilen', 'Yüklenilen KDV (kullanıcı girdisi)')],
    given.length === 1
      ? 'Doğrudan ya da genel gider payı girilmedi; yalnız girilen kısım toplandı.'
      : undefined,
  );
}

/** How much of the input VAT the month's output VAT takes up. */
export function vatFlow(ctx: WizardContext, block: VatBlock, calculated: Figure, closing: string): VatFlow {
  const loaded = loadedVat(block);
  const other = block.otherCalculatedVat;
  // All three amounts are needed. The reason names the first unknown one in the order loaded,
  // other, calculated, so filling that in may bring up the next.
  if (!loaded.value || !other || !calculated.value) {
    const reason = !loaded.value
      ? 'yüklenilen KDV'
      : !other
        ? "dönemin diğer hesaplanan KDV'si"
        : "bu işlemin hesaplanacak KDV'si";
    ctx.steps.push(`İndirim hesaplanamadı: ${reason} bilinmiyor.`);
    return {
      loaded,
      deductible: missingMoney(`İndirilecek KDV hesaplanamadı: ${reason} bilinmiyor.`, [reason]),
      carryForward: missingMoney(`Devreden KDV hesaplanamadı: ${reason} bilinmiyor.`, [reason]),
    };
  }
  const carriedIn = block.carriedIn ?? ZERO;
  const available = loaded.value.plus(carriedIn);
  const against = calculated.value.plus(other);
  // The smaller side caps the deduction, so the carry-forward can't fall below zero. With 300
  // loaded, 50 carried in, 200 calculated and 100 on other transactions, min(300, 350) = 300 is
  // deducted and 50 carried on. Were the output VAT 500, all 350 would be deducted and nothing
  // carried on.
  const deductible = Decimal.min(against, available);
  const carryForward = available.minus(deductible);
  ctx.steps.push(
    `İndirim: yüklenilen ${tl(loaded.value)} + önceki dönemden devreden ${tl(carriedIn)} = ${tl(available)}; hesaplanan KDV (${tl(calculated.value)} + diğer işlemler ${tl(other)}) = ${tl(against)}; indirilecek KDV ${tl(deductible)}.`,
    `İndirilemeyen (devreden) KDV ${tl(carryForward)}. ${closing}`,
  );
  const sources = [src('hesap', 'indirim', 'İndirim hesabı')];
  return {
    loaded,
    deductible: moneyFigure(deductible, sources),
    carryForward: moneyFigure(carryForward, sources),
  };
}
