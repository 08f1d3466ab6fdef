// The exempt income of a period: what the exempt activity earned, after the costs that belong to it.
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';
import { tlMetni, yuzdeMetni } from '../../vergi/hesap/texts.ts';
import { staffCostName, type UnbookedStaffCost } from '../destek/staff-costs.ts';
import { type KeyFields, splitByKey } from './keys.ts';
import { TGB_COST_CLASSES, TGB_TREATMENT_LABELS, type TgbCostClass, type TgbTreatment } from './records.ts';
import type { ScopeOutcome } from './scope.ts';

export const TGB_EXEMPTION_RATE = 'TGB_KAZANC_ISTISNASI_ORANI';

export interface ExemptionRevenue {
  amountMinor: number | null;
  /** None while nobody has assessed the line. */
  outcome: ScopeOutcome | null;
  /** The qualified expense ratio of the right that earned it; none where no ratio limits the income. */
  ratio: Decimal | null;
  /** The number of its invoice, when another line counts the same one. */
  repeated?: string | null;
}

export interface ExemptionCost extends Omit<KeyFields, 'keyKind'> {
  amountMinor: number | null;
  costClass: TgbCostClass | null;
  /** None while nobody has said where the cost belongs. */
  treatment: TgbTreatment | null;
  /** Bought or developed to be kept: the period bears its depreciation, not its price. */
  isAsset?: boolean;
  /** Nothing of it is written off before the period ends. */
  isUnfinished?: boolean;
  repeated?: string | null;
}

interface Inputs {
  /** On which the period's legal values are read. */
  lawDay: string;
  revenues: readonly ExemptionRevenue[];
  /** Of the projects. */
  expenses: readonly ExemptionCost[];
  /** Of the whole company. */
  pool: readonly ExemptionCost[];
  /** What the files of parts of these days say of it. */
  poolOfParts?: readonly ExemptionCost[];
  /** What the company's books hold beside these costs, while nobody has named one of the whole company. */
  unnamedMinor?: number;
  /** By how much the projects' sales exceed all that the company's books call income. */
  unearnedMinor?: number;
  /** What the company's books leave to later periods of the income that was billed. */
  deferredMinor?: number;
  /** What of that stands among the projects' income nonetheless. */
  aheadMinor?: number;
  /** Of the projects; not among their expenses. */
  staffCosts?: readonly UnbookedStaffCost[];
  /** What is lacking of the wages of months in which a project came to the zone or left it, or stands too much in them. */
  partialMonths?: readonly string[];
  /** The exempt activity uses assets that were bought before the period. */
  hasEarlierAssets?: boolean;
  set: ParameterSet;
}

export interface CostClassSum {
  costClass: TgbCostClass;
  lineCount: number;
  exemptMinor: number;
  taxableMinor: number;
}

/** Counts what is lacking, by the name under which the result tells of it. */
class OpenLines {
  readonly #counts = new Map<string, number>();
  add(name: string): void {
    this.#counts.set(name, (this.#counts.get(name) ?? 0) + 1);
  }
  names(): string[] {
    return [...this.#counts].map(([name, count]) => `${count} ${name}`);
  }
}

function sumRevenues(revenues: readonly ExemptionRevenue[], open: OpenLines) {
  const sums = { inScope: 0, outOfScope: 0, ofRights: 0, ofRightsExempt: ZERO, lineCount: 0 };
  for (const { amountMinor: amount, outcome, ratio, repeated } of revenues) {
    if (outcome === null) open.add('değerlendirilmemiş gelir');
    else if (outcome === 'dogrulanmali') open.add('doğrulanmayı bekleyen gelir');
    else if (outcome === 'kapsam_disi') sums.outOfScope += amount ?? 0;
    else if (amount === null) open.add('tutarı yazılmamış gelir');
    else {
      if (repeated) open.add(`iki kez yazılmış görünen ${repeated} numaralı gelir faturası`);
      sums.inScope += amount;
      sums.lineCount += 1;
      if (!ratio) continue;
      sums.ofRights += amount;
      sums.ofRightsExempt = sums.ofRightsExempt.plus(ratio.times(amount));
    }
  }
  return sums;
}

function sumCosts(costs: readonly ExemptionCost[], classes: CostClassSum[], what: string, open: OpenLines) {
  const sums = { direct: 0, shared: 0, sharedWhole: 0 };
  for (const cost of costs) {
    const { amountMinor: amount, treatment, costClass, isAsset, repeated } = cost;
    if (treatment === null || costClass === null) open.add(`atfedilmemiş ${what}`);
    else if (isAsset) continue;
    else if (amount === null) {
      if (treatment !== 'vergiye_tabi') open.add(`tutarı yazılmamış ${what}`);
    } else {
      const exemptMinor = exemptPartOf(treatment, amount, cost);
      if (exemptMinor === null) {
        open.add(`dağıtım anahtarı geçersiz ${what}`);
        continue;
      }
      if (repeated && exemptMinor) open.add(`iki kez yazılmış görünen ${repeated} numaralı gider faturası`);
      if (treatment === 'ortak') {
        sums.shared += exemptMinor;
        sums.sharedWhole += amount;
      } else sums.direct += exemptMinor;
      const sum = classes.find((row) => row.costClass === costClass);
      if (!sum) continue;
      sum.lineCount += 1;
      sum.exemptMinor += exemptMinor;
      sum.taxableMinor += amount - exemptMinor;
    }
  }
  return sums;
}

function exemptPartOf(treatment: TgbTreatment, amount: number, key: ExemptionCost): number | null {
  switch (treatment) {
    case 'dogrudan_istisnali':
      return amount;
    case 'vergiye_tabi':
      return 0;
    case 'ortak':
      return splitByKey(amount, key)?.exemptMinor ?? null;
  }
}

const wholeOf = (costs: readonly ExemptionCost[]): number =>
  costs.reduce((sum, { amountMinor }) => sum + (amountMinor ?? 0), 0);

const usesAsset = ({ isAsset, isUnfinished, treatment }: ExemptionCost) =>
  isAsset === true && !isUnfinished && treatment !== null && treatment !== 'vergiye_tabi';

export function computeExemption({
  lawDay,
  revenues,
  expenses,
  pool,
  poolOfParts = [],
  unnamedMinor = 0,
  unearnedMinor = 0,
  deferredMinor = 0,
  aheadMinor = 0,
  staffCosts = [],
  partialMonths = [],
  hasEarlierAssets = false,
  set,
}: Inputs) {
  const open = new OpenLines();
  const steps: string[] = [];
  const costs: CostClassSum[] = TGB_COST_CLASSES.map((costClass) => ({
    costClass,
    lineCount: 0,
    exemptMinor: 0,
    taxableMinor: 0,
  }));
  const revenue = sumRevenues(revenues, open);
  const ofProjects = sumCosts(expenses, costs, 'gider', open);
  const ofPool = sumCosts(pool, costs, 'ortak gider kalemi', open);
  // A year has at least the costs of its quarters, whatever part of them is exempt by its own keys.
  const unpooled =
    wholeOf(poolOfParts.filter(({ treatment }) => treatment !== 'vergiye_tabi')) - wholeOf(pool);
  const lacksDepreciation =
    (hasEarlierAssets || expenses.some(usesAsset)) &&
    ![...expenses, ...pool].some(({ costClass, isAsset }) => costClass === 'amortisman' && !isAsset);
  const openNames = [
    ...open.names(),
    ...(lacksDepreciation ? ['proje varlıklarının amortismanı'] : []),
    ...(unpooled > 0
      ? [`ara dönem hesaplarında olup burada olmayan ${tlMetni(minorToDecimal(unpooled))} şirket gideri`]
      : []),
    ...(unnamedMinor > 0
      ? [
          `defterde olup burada olmayan ${tlMetni(minorToDecimal(unnamedMinor))} gider (projeye ya da ortak gider havuzuna yazın; yalnız öteki işlerin gideriyse havuzda “${TGB_TREATMENT_LABELS.vergiye_tabi}” seçin)`,
        ]
      : []),
    ...(unearnedMinor > 0
      ? [
          `defterdeki bütün gelirden ${tlMetni(minorToDecimal(unearnedMinor))} fazla yazılmış proje geliri (KDV’siz tutarı, yıllık abonelik gibi faturalarda yalnız dönemin payını yazın)`,
        ]
      : []),
    ...(aheadMinor > 0 && unearnedMinor <= 0
      ? [
          `proje gelirinde sonraki dönemlere ait ${tlMetni(minorToDecimal(aheadMinor))} (yıllık abonelik gibi faturalarda yalnız dönemin payını yazın)`,
        ]
      : []),
    ...staffCosts.map(staffCostName),
    ...partialMonths,
  ];

  const inScope = minorToDecimal(revenue.inScope);
  const direct = minorToDecimal(ofProjects.direct + ofPool.direct);
  const shared = minorToDecimal(ofProjects.shared + ofPool.shared);
  const earnings = inScope.minus(direct).minus(shared);
  steps.push(
    `Kapsamdaki gelir = ${revenue.lineCount} satırın toplamı ${tlMetni(inScope)}. Kapsam dışı ${tlMetni(minorToDecimal(revenue.outOfScope))} hesaba girmez.`,
    ...(deferredMinor > 0
      ? [
          `Defterde faturası kesilip sonraki dönemlere bırakılan ${tlMetni(minorToDecimal(deferredMinor))} gelir var (380, 480). Yıllık abonelik gibi faturaların bu kısmı kapsamdaki gelire yazılmaz; yazıldıysa gelirin tutarını düzeltin.`,
        ]
      : []),
    `İstisnalı faaliyetin doğrudan giderleri = ${tlMetni(direct)}.`,
    `Ortak giderlerin istisnalı faaliyete düşen payı = ${tlMetni(minorToDecimal(ofProjects.sharedWhole + ofPool.sharedWhole))} tutarından anahtarlarla ${tlMetni(shared)}.`,
    `İstisnalı faaliyetin kazancı = ${tlMetni(inScope)} − ${tlMetni(direct)} − ${tlMetni(shared)} = ${tlMetni(earnings)}.`,
  );

  // A right's income bears its share of the costs before the ratio limits it.
  const notQualified = revenue.ofRightsExempt.neg().plus(revenue.ofRights);
  const limited =
    revenue.inScope > 0 && earnings.greaterThan(0)
      ? toMoney(earnings.times(notQualified).div(revenue.inScope))
      : ZERO;
  if (revenue.ofRights > 0 && earnings.greaterThan(0))
    steps.push(
      `Nitelikli harcama oranı: ${tlMetni(minorToDecimal(revenue.ofRights))} fikrî hak gelirinin ${yuzdeMetni(notQualified.div(revenue.ofRights))} kısmı istisnaya girmez. Kazançtan ona düşen ${tlMetni(limited)} çıkarılır.`,
    );

  const reader = new ParameterReader(set);
  const rate = reader.decimal(TGB_EXEMPTION_RATE, lawDay);
  const unverified = reader.unverified();
  const sources = [
    src('hesap', 'kapsamdaki-gelir', 'Kapsamdaki gelir', { amount: inScope }),
    src('hesap', 'dogrudan-gider', 'Doğrudan giderler', { amount: direct }),
    src('hesap', 'ortak-gider', 'Ortak giderlerin istisna payı', { amount: shared }),
    reader.source(TGB_EXEMPTION_RATE, lawDay),
  ];
  const unknown = (note: string, names: readonly string[]) => {
    steps.push(note);
    return missing(note, sources, names, 'para');
  };
  const exemptIncome = (): Figure => {
    if (!revenues.length)
      return unknown(
        'Dönemde bölgeye kayıtlı projelerin geliri yok. Gelirleri destek projelerine ekleyin; istisna hesaplanamadı.',
        ['proje geliri'],
      );
    if (!rate)
      return unknown(
        `Teknokent kazanç istisnası oranı ${formatDateTR(lawDay)} için parametre defterinde yok: ${TGB_EXEMPTION_RATE} değerini Parametreler ekranında girin.`,
        [TGB_EXEMPTION_RATE],
      );
    if (openNames.length && earnings.lessThanOrEqualTo(0))
      return unknown(
        `Bilinen satırlarla kazanç görünmüyor; istisna ancak şunlar tamamlanınca hesaplanır: ${openNames.join(', ')}.`,
        openNames,
      );
    if (earnings.lessThanOrEqualTo(0)) {
      const note = 'İstisnalı faaliyet kazanç sağlamadı; zarar istisna doğurmaz.';
      steps.push(note);
      return figure(0, sources, { unit: 'para', note });
    }
    const value = toMoney(earnings.minus(limited).times(rate));
    steps.push(
      `İstisna kazanç = (${tlMetni(earnings)} − ${tlMetni(limited)}) × ${yuzdeMetni(rate)} = ${tlMetni(value)}.`,
    );
    if (openNames.length)
      return figure(value, sources, {
        unit: 'para',
        status: 'kismi',
        missing: openNames,
        note: `Kısmi sonuç; tamamlanması gerekenler: ${openNames.join(', ')}.`,
      });
    return figure(value, sources, {
      unit: 'para',
      ...(unverified && {
        status: 'tahmini' as const,
        note: 'Doğrulanmamış yasal parametreyle hesaplandı; parametre onaylanana kadar sonuç kesin sayılmaz.',
      }),
    });
  };
  const amount = (value: Decimal) =>
    figure(value, [], {
      unit: 'para',
      ...(openNames.length && { status: 'kismi' as const, missing: openNames }),
    });
  const income = exemptIncome();
  const loss = (): Figure | null => {
    if (!earnings.isNegative()) return null;
    if (income.value) return amount(earnings.negated());
    if (revenues.length) return null;
    const note =
      'Dönemde proje geliri yazılmamış. Gelir gerçekten yoksa projelerin giderleri öteki kazançlardan düşülemez.';
    return figure(earnings.negated(), [], { unit: 'para', status: 'kismi', missing: ['proje geliri'], note });
  };
  return {
    exemptIncome: income,
    /** None where the activity has earned, or where lines that earn may still be open. */
    loss: loss(),
    revenue: amount(inScope),
    directCosts: amount(direct),
    sharedCosts: amount(shared),
    earnings: amount(earnings),
    notQualified: amount(limited),
    costs: costs.filter(({ lineCount }) => lineCount > 0),
    open: openNames,
    steps,
    parameters: reader.summary(),
  };
}
export type Exemption = ReturnType<typeof computeExemption>;
