import {
  finishedWorkProfit,
  HIDDEN_WORK_NOTE,
  mayHideFinishedWork,
  withoutFinishedWork,
} from '../../analiz/long-term-work.ts';
import { buildIncomeStatement } from '../../analiz/tablolar/income/build.ts';
import type { IncomeStatement } from '../../analiz/tablolar/income/income-statement.ts';
import type { UncostedSales } from '../../analiz/tablolar/income/uncosted-sales.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum, debitNetOf, linesUnder } from '../../analiz/tablolar/lines/sums.ts';
import { monthOf } from '../../dates/months.ts';
import { Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, missing } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { lawDayWithin } from '../../parametre/tax-year.ts';
import {
  type ParameterSet,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '../../parametre/versions.ts';
import type { FiscalYears, TaxQuarter } from '../../sirket/periods/fiscal-year.ts';
import { isCalendarYear } from '../../sirket/periods/year-days.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatPercent, formatTRY } from '../../text/display.ts';
import { foldChars } from '../../text/folding.ts';
import { costsWithoutIncome } from '../../vergi/closed-costs.ts';
import { DIVIDEND_ACCOUNTS, exemptDividends } from '../../vergi/dividends.ts';
import { notDeductibleOf } from '../../vergi/kkeg.ts';
import { KV_KODLARI } from '../../vergi/parameter-codes.ts';
import { researchGrantsInProfit } from '../../vergi/research-grants.ts';
import { isWithheldTax, mayBeWithheldTax, PREPAID_TAX_ACCOUNT } from '../../vergi/withheld-tax.ts';
import { debitMovement, TURET_HESAPLAR, topla, turetYaprakSatirlari } from './accounts.ts';
import {
  doesNotApply,
  type Estimate,
  type EstimatePeriod,
  endsMonth,
  lacksSource,
  turetEtiketi,
} from './estimate.ts';
import { hasFourthPeriod, type ProvisionalTaxpayer, provisionalRateOn } from './parameters.ts';

/** Provisional periods are cumulative: the first six months of a fiscal year are the second. */
export function geciciDonemi(
  period: EstimatePeriod,
  years: FiscalYears,
  parameters: ParameterSet,
): { quarter: TaxQuarter; isFirst: boolean } | { neden: string } {
  const { startDate, endDate } = period;
  const year = years.fiscalYearOf(period);
  if (year.unsure) return { neden: year.unsure };
  if (years.liquidatedFrom && startDate >= years.liquidatedFrom)
    return { neden: 'tasfiyede geçici vergi ödenmez (KVK md. 17).' };
  if (monthOf(startDate) !== monthOf(year.startDate))
    return {
      neden: isCalendarYear(year)
        ? 'geçici vergi yalnız takvim yılı başlangıçlı dönemlerde (1 Ocak’tan başlayan) hesaplanır.'
        : `geçici vergi yalnız mali yılın ilk gününden (${formatDateTR(year.startDate)}) başlayan dönemlerde hesaplanır.`,
    };
  if (!endsMonth(endDate)) return { neden: 'dönem bir ayın sonunda bitmiyor.' };
  const quarters = years.taxQuartersOf(year);
  const quarter = quarters.find((one) => one.endDate === endDate);
  if (
    quarter?.number === quarters.at(-1)?.number &&
    !hasFourthPeriod(parameters, lawDayWithin(year, endDate))
  )
    return {
      neden:
        '12 aylık dönemde geçici vergi beyannamesi verilmez; yıllık sonuç kurumlar vergisi beyannamesindedir ve tahmini yerine gerçek beyanname belgesi gerekir.',
    };
  return quarter
    ? { quarter, isFirst: quarter === quarters[0] }
    : { neden: 'geçici vergi yalnız çeyrek sonları (Mart, Haziran, Eylül) için hesaplanır.' };
}

const RATES: Readonly<Record<ProvisionalTaxpayer, { name: string; remark: string }>> = {
  kurum: { name: 'Kurumlar vergisi oranı', remark: 'genel oran' },
  finans: { name: 'Finans kurumlarının kurumlar vergisi oranı', remark: 'finans kurumlarının oranı' },
  kisi: { name: 'Gelir geçici vergisi oranı', remark: 'gelir vergisi mükellefi' },
};
const KNOWN_ELSEWHERE = 'Programda kayıtlı olanları Geçici Vergi Hesabı önerir.';

const NO_ADJUSTMENTS = `Kanunen kabul edilmeyen giderler (KKEG), istisnalar, Ar-Ge indirimi gibi indirimler ve geçmiş yıl zararları mizandan bilinmez; matrah, vergi öncesi sonuca eşit sayıldı. ${KNOWN_ELSEWHERE}`;

const OTHERS_UNKNOWN = `Kanunen kabul edilmeyen giderler (KKEG), öteki istisnalar, Ar-Ge indirimi gibi indirimler ve geçmiş yıl zararları mizandan bilinmez. ${KNOWN_ELSEWHERE}`;

const OTHERS_THAN_LOSSES = `Kanunen kabul edilmeyen giderler (KKEG) ile öteki istisna ve indirimler mizandan bilinmez. ${KNOWN_ELSEWHERE}`;

const OTHERS_THAN_RECORDED = `Kanunen kabul edilmeyen giderler (KKEG), öteki istisna ve indirimler ile geçmiş yıl zararları mizandan bilinmez. ${KNOWN_ELSEWHERE}`;

/** What the program's own records add to a quarter's earnings and take off them. */
export interface QuarterReliefs {
  /** What a technopark's exempt activity has lost, which the other earnings don't bear (KVK md. 5/3). */
  lostInZone: Decimal;
  /** A technopark's exemption and research, which lower the minimum tax, too (KVK md. 32/C). */
  ofMinimumToo: Decimal;
  /** Patents, exported services and capital for startups. */
  ofOrdinaryTax: Decimal;
  /** The tax itself that investment certificates spare, by the ledger of their contribution; older ones lower the minimum, too. */
  sparedTax: Decimal;
  sparedOfMinimumToo: Decimal;
  /** Why one of them isn't sure or isn't in it yet: it lacks something, wasn't finalised, or its records have changed since. */
  doubts: readonly string[];
  /** What is left of the losses of earlier years. */
  pastLosses: Decimal;
  /** Where they stand, and what isn't known of them. */
  lossesFrom: string;
}
export const NO_RELIEFS: QuarterReliefs = {
  lostInZone: ZERO,
  ofMinimumToo: ZERO,
  ofOrdinaryTax: ZERO,
  sparedTax: ZERO,
  sparedOfMinimumToo: ZERO,
  doubts: [],
  pastLosses: ZERO,
  lossesFrom: '',
};

const withoutReliefs = ({
  lostInZone,
  ofMinimumToo,
  ofOrdinaryTax,
  pastLosses,
  lossesFrom,
}: QuarterReliefs) => [
  ...(pastLosses.gt(0) ? [`Geçmiş yıl zararları (${formatTRY(pastLosses)}: ${lossesFrom}) düşüldü.`] : []),
  ...(lostInZone.gt(0)
    ? [`Teknokent faaliyetinin zararı (${formatTRY(lostInZone)}) eklendi (KVK md. 5/3).`]
    : []),
  ...(ofMinimumToo.gt(0)
    ? [`Programda kayıtlı teknokent istisnası ve Ar-Ge indirimi (${formatTRY(ofMinimumToo)}) düşüldü.`]
    : []),
  ...(ofOrdinaryTax.gt(0)
    ? [
        `Programda kayıtlı patent istisnası, hizmet ihracatı ve yatırımcı indirimi (${formatTRY(ofOrdinaryTax)}) düşüldü.`,
      ]
    : []),
];

const withNotDeductible = (amount: Decimal) =>
  `Kanunen kabul edilmeyen ${formatTRY(amount)} gider eklendi (689, adı bunu söyleyen hesaplar ve 654’te borçlar için ayrılan karşılıklar).`;

const withoutDividends = (dividends: Decimal) =>
  `İştirak kazançları (640, 641: ${formatTRY(dividends)}) vergiden istisna sayılıp düşüldü (KVK md. 5/1-a).`;

const withDividendsFromAbroad = (dividends: Decimal) =>
  `Yurt dışındaki şirketlerin kâr payı (${formatTRY(dividends)}) düşülmedi: istisnası şartlara bağlıdır (KVK md. 5/1-b).`;

const disputedLosses = ({ value }: Figure) =>
  `Geçmiş yıl zararları asgari vergi matrahından da düşüldü; düşülmezse vergi ${formatTRY(value)} olur. Bunu engelleyen tebliğ hükmünü Danıştay iptal etti; karar kesinleşmemiş olabilir.`;

/** Each holds for a part of the income, or for a company whose papers tell: neither stands in a trial balance. */
const GENERAL_RATE_ONLY =
  'Vergi genel oranla hesaplandı. İhracat ve üretim kazancına, yatırım teşvik belgesine ya da ilk halka arza bağlı indirimler ile finans kurumlarının oranı (KVK md. 32 ve 32/A) mizandan bilinmez.';

const lessSparedTax = (spared: Decimal) =>
  `Katkı Kullanım Defterine göre indirimli oranla alınmayan ${formatTRY(spared)} düşüldü (KVK md. 32/A).`;

const OTHER_RATES_UNKNOWN =
  'Vergi genel oranla hesaplandı. İhracat ve üretim kazancına ya da ilk halka arza bağlı indirimler ile finans kurumlarının oranı (KVK md. 32) mizandan bilinmez.';

/** From 2027 on production is taxed at half the general rate, where it had a cut of one point. */
function taxOfProduction(base: Decimal, parameters: ParameterSet, date: string) {
  const rate = parameterDecimal(resolveParameter(parameters, KV_KODLARI.uretimOrani, date));
  return rate && { rate, tax: toMoney(base.times(rate)) };
}

function ifAllProduced(base: Decimal, parameters: ParameterSet, date: string): string[] {
  const reduced = taxOfProduction(base, parameters, date);
  return reduced
    ? [
        `Matrahın tamamı sanayi sicil belgeli ya da zirai üretimin kazancıysa vergi ${formatTRY(reduced.tax)} olur (${formatPercent(reduced.rate)}, KVK md. 32/8).`,
      ]
    : [];
}

/** Goods in the making, finished ones, what those cost that were sold, and the costs of making them. */
export const OF_PRODUCTION = ['151', '152', '620', '71', '72', '73'];

/** Books tell that a company produces, but neither its certificate nor what else it earns: what it then has to pay is told. */
function ofProducer(
  leaves: readonly ParsedMizanLine[],
  { value: tax }: Figure,
  { value: payable }: Figure,
  reduced: ReturnType<typeof taxOfProduction>,
): string[] {
  const isProducer = linesUnder(leaves, OF_PRODUCTION).some(
    ({ debitTotal, debitBalance }) => debitTotal?.gt(0) || debitBalance.gt(0),
  );
  if (!isProducer || !reduced || !payable || !tax?.gt(reduced.tax)) return [];
  const least = Decimal.max(payable.minus(tax).plus(reduced.tax), ZERO);
  return [
    `Defterde üretim var: kazancın tamamı sanayi sicil belgeli üretimdense ödenecek vergi ${formatTRY(least)} (${formatPercent(reduced.rate)}, KVK md. 32/8).`,
  ];
}

function taxOn(
  base: Decimal,
  parameters: ParameterSet,
  date: string,
  mukellef: ProvisionalTaxpayer,
  sources: readonly SourceRef[],
) {
  if (base.isZero())
    return estimated(ZERO, sources, 'Vergiye tabi kâr olmadığı için geçici vergi çıkmaz.', 'para');
  const { name, remark } = RATES[mukellef];
  const version = provisionalRateOn(parameters, date, mukellef);
  const rate = parameterDecimal(version);
  if (!version || !rate)
    return missing(`${name} dönem sonu için yasal parametrelerde yok.`, sources, [name], 'para');
  const used = [...sources, parameterSource(version, name)];
  return estimated(toMoney(base.times(rate)), used, `Matrah × ${formatPercent(rate)} (${remark}).`, 'para');
}

function withoutSpared(tax: Figure, spared: Decimal): Figure {
  if (!tax.value?.gt(0) || spared.isZero()) return tax;
  const left = Decimal.max(tax.value.minus(spared), ZERO);
  return estimated(left, tax.sources, [tax.note, lessSparedTax(spared)].join(' '), 'para');
}

/** What a corporation owes at least of earnings that reliefs take off its ordinary tax alone. */
function atLeastMinimum(
  tax: Figure,
  earnings: Decimal,
  { sparedOfMinimumToo: spared }: Pick<QuarterReliefs, 'sparedOfMinimumToo'>,
  parameters: ParameterSet,
  date: string,
): Figure {
  const version = resolveParameter(parameters, KV_KODLARI.asgariOran, date);
  const rate = parameterDecimal(version);
  const minimum = rate && toMoney(earnings.times(rate)).minus(spared);
  if (!version || !tax.value || !minimum?.gt(tax.value)) return tax;
  const less = spared.isZero() ? '' : ` − ${formatTRY(spared)}`;
  return estimated(
    minimum,
    [...tax.sources, parameterSource(version, 'Yurt içi asgari kurumlar vergisi oranı')],
    `Asgari kurumlar vergisi: ${formatTRY(earnings)} × ${formatPercent(rate)}${less} (KVK md. 32/C).`,
    'para',
  );
}

/** What others withheld is taken off the quarter's tax (GVK mük. md. 120); 193 also holds what the company paid itself. */
function withheldOf(leaves: readonly ParsedMizanLine[]): Decimal {
  const withheld = leaves.filter(({ accountName }) => isWithheldTax(accountName));
  return topla(withheld, [PREPAID_TAX_ACCOUNT], debitMovement).tutar;
}

/**
 * An account that only bears its number's own name may hold it, too; of a company whose first day isn't sure also what its
 * former office declared for the year's earlier quarters.
 */
function perhapsWithheld(leaves: readonly ParsedMizanLine[], mayBeOlder: boolean): string[] {
  const unnamed = leaves.filter(
    ({ accountName }) => mayBeWithheldTax(accountName) && !isWithheldTax(accountName),
  );
  const { tutar } = topla(unnamed, [PREPAID_TAX_ACCOUNT], debitMovement);
  return tutar.gt(0)
    ? [
        `${PREPAID_TAX_ACCOUNT} hesabındaki ${formatTRY(tutar)} düşülmedi: dönemde kesilen vergiyse${mayBeOlder ? ' ya da önceki çeyreklerde ödenen geçici vergiyse' : ''} ödenecek geçici vergi o kadar düşüktür.`,
      ]
    : [];
}

function payableOf(tax: Figure, withheld: Decimal, isOwn: boolean): Figure {
  if (!tax.value || withheld.isZero()) return tax;
  const amount = formatTRY(withheld);
  return isOwn
    ? estimated(
        Decimal.max(tax.value.minus(withheld), ZERO),
        [
          ...tax.sources,
          src('mizan', PREPAID_TAX_ACCOUNT, `${PREPAID_TAX_ACCOUNT} Kesilen vergiler`, { amount: withheld }),
        ],
        `Hesaplanan vergiden dönemde kesilen ${amount} (193) düşüldü.`,
        'para',
      )
    : { ...tax, note: `${tax.note} Kesilen vergilerin (193: ${amount}) döneme ait kısmı ayrıca düşülür.` };
}

/** Nobody has paid provisional tax before his first quarter is over: then a former office declared earlier ones. */
const showsPaidQuarters = (leaves: readonly ParsedMizanLine[]): boolean =>
  linesUnder(leaves, [PREPAID_TAX_ACCOUNT]).some(
    (line) => foldChars(line.accountName).includes('gecici') && debitMovement(line)?.gt(0),
  );

/** What the returns of the year's earlier quarters say. */
export interface EarlierQuarters {
  calculated: Decimal;
  /** Of what others withheld; none where that isn't known. */
  withheld: Decimal | null;
  sources: readonly SourceRef[];
}

/** Each quarter's tax is that of the whole year so far, less what the earlier ones have calculated (GVK mük. md. 120). */
function payableAfter(
  tax: Figure,
  withheld: Decimal,
  isOwn: boolean,
  earlier: EarlierQuarters | null,
): Figure {
  const unknown = (note: string) => missing(note, [], ['Önceki dönemlerin geçici vergisi'], 'para');
  if (!earlier) return unknown('Önceki çeyreklerde hesaplanan geçici vergi mizandan bilinmez.');
  if (!tax.value) return tax;
  if (!earlier.withheld && !withheld.isZero())
    return unknown('Önceki çeyreklerde mahsup edilen kesinti bilinmiyor.');
  const left = estimated(
    Decimal.max(tax.value.minus(earlier.calculated), ZERO),
    [...tax.sources, ...earlier.sources],
    `Hesaplanan vergiden önceki çeyreklerin beyannamelerindeki ${formatTRY(earlier.calculated)} düşüldü.`,
    'para',
  );
  return payableOf(left, Decimal.max(withheld.minus(earlier.withheld ?? ZERO), ZERO), isOwn);
}

/** Once income and costs are closed, 690 holds the profit until it goes to 590. */
function profitOnClosing(leaves: readonly ParsedMizanLine[]): Decimal | null {
  const open = linesUnder(leaves, ['6', '7']).filter((line) => !debitNetOf(line).isZero());
  const profit = accountSum(open, [TURET_HESAPLAR.value.donemKari], 'alacak');
  return profit.isZero() || open.some(({ accountCode }) => !accountCode.startsWith('69')) ? null : profit;
}

/** As far as the accounts of income and costs tell it. */
function profitBeforeTax(leaves: readonly ParsedMizanLine[], statement: IncomeStatement): Figure | null {
  const told = (amount: Decimal, source: SourceRef, note: string) =>
    estimated(amount, [{ ...source, amount }], note, 'para');
  if (statement.available)
    return told(
      statement.profitBeforeTax,
      src('tablo', 'vergiOncesiKar', 'Gelir tablosu: vergi öncesi sonuç'),
      'Mizandan kurulan gelir tablosunun vergi öncesi sonucudur.',
    );
  const loss = costsWithoutIncome(
    leaves.map((line) => ({ code: line.accountCode.trim(), net: debitNetOf(line) })),
  );
  if (loss)
    return told(
      loss,
      src('mizan', '7', '7 Maliyet hesapları'),
      'Dönemde gelir yok; 7. sınıf hesaplardaki giderler zarar sayıldı.',
    );
  const closing = profitOnClosing(leaves);
  return (
    closing &&
    told(
      closing,
      src('mizan', TURET_HESAPLAR.value.donemKari, '690 Dönem Kârı veya Zararı'),
      'Gelir ve gider hesapları kapatılmış: kâr, 690 hesabının bakiyesidir.',
    )
  );
}

/** The provisional tax on the result before tax. */
export function turetGecici(
  lines: readonly ParsedMizanLine[],
  period: EstimatePeriod,
  years: FiscalYears,
  parameters: ParameterSet,
  mukellef: ProvisionalTaxpayer = 'kurum',
  /** What works over several years have earned that ended; without it their accounts tell, where each has its own. */
  finishedByVouchers: Decimal | null = null,
  /** The turnovers don't begin with opening balances. */
  areOwnTurnovers = false,
  /** What others withheld; without it the names of its accounts tell. */
  withheldByVouchers: Decimal | null = null,
  reliefs = NO_RELIEFS,
  earlier: EarlierQuarters | null = null,
  /** A new corporation doesn't yet. */
  owesMinimum = mukellef !== 'kisi',
  uncosted: UncostedSales | null = null,
  /** What 590 or 591 tells of a closed year. */
  closedProfit: Figure | null = null,
): Estimate {
  const declared = geciciDonemi(period, years, parameters);
  if ('neden' in declared) return doesNotApply(declared.neden);
  const leaves = turetYaprakSatirlari(lines);
  const statement = buildIncomeStatement(leaves, uncosted);
  const profit = profitBeforeTax(leaves, statement) ?? closedProfit;
  const { value: result, sources } = profit ?? {};
  if (!profit || !result || !sources)
    return lacksSource('mizanda gelir tablosu hesaplarının (6) bakiyesi yok.');
  const dividends = mukellef === 'kisi' ? ZERO : exemptDividends(leaves);
  const fromAbroad =
    mukellef === 'kisi' ? ZERO : accountSum(leaves, DIVIDEND_ACCOUNTS.value, 'alacak').minus(dividends);
  const finished = finishedByVouchers ?? finishedWorkProfit(leaves);
  const notDeductible = notDeductibleOf(leaves);
  const known = [
    ...(notDeductible.gt(0) ? [withNotDeductible(notDeductible)] : []),
    ...(dividends.gt(0) ? [withoutDividends(dividends)] : []),
    ...(fromAbroad.gt(0) ? [withDividendsFromAbroad(fromAbroad)] : []),
    ...(finished.isZero() ? [] : [withoutFinishedWork(finished)]),
    ...withoutReliefs(reliefs),
  ];
  const { lostInZone, ofMinimumToo, ofOrdinaryTax, pastLosses } = reliefs;
  const unknown = pastLosses.gt(0)
    ? OTHERS_THAN_LOSSES
    : ofMinimumToo.plus(ofOrdinaryTax).gt(0)
      ? OTHERS_THAN_RECORDED
      : OTHERS_UNKNOWN;
  const others = notDeductible.gt(0) ? unknown.replace(/^Kanunen/, 'Öteki kanunen') : unknown;
  const adjustments = known.length ? [...known, others].join(' ') : NO_ADJUSTMENTS;
  const taxed = result
    .plus(notDeductible)
    .plus(lostInZone)
    .minus(Decimal.max(dividends, ZERO))
    .minus(finished);
  const beforeLosses = Decimal.max(taxed.minus(ofMinimumToo), ZERO);
  const earnings = Decimal.max(beforeLosses.minus(pastLosses), ZERO);
  const base = Decimal.max(earnings.minus(ofOrdinaryTax), ZERO);
  const lawDay = lawDayWithin(years.fiscalYearOf(period), period.endDate);
  // The ledger reckons with a corporation's rate.
  const spared = mukellef === 'kisi' ? ZERO : reliefs.sparedTax;
  const ordinary = withoutSpared(taxOn(base, parameters, lawDay, mukellef, sources), spared);
  const tax =
    owesMinimum && ofOrdinaryTax.plus(spared).gt(0)
      ? atLeastMinimum(ordinary, earnings, reliefs, parameters, lawDay)
      : ordinary;
  const withoutLosses =
    owesMinimum && pastLosses.gt(0) ? atLeastMinimum(tax, beforeLosses, reliefs, parameters, lawDay) : tax;
  const { beganOn, mayBeOlder } = years;
  const mayHaveEarlier =
    declared.isFirst && mayBeOlder && (beganOn ?? '') >= years.fiscalYearOf(period).startDate;
  const isFirst = declared.isFirst && !(mayHaveEarlier && showsPaidQuarters(leaves));
  const tellsPayable = isFirst || earlier !== null;
  const unsure =
    tellsPayable && !withheldByVouchers && tax.value?.gt(0) ? perhapsWithheld(leaves, mayHaveEarlier) : [];
  const withheld = withheldByVouchers ?? withheldOf(leaves);
  const grants = researchGrantsInProfit(
    leaves.map((line) => ({ kod: line.accountCode, ad: line.accountName, net: debitNetOf(line) })),
  );
  const payable = isFirst
    ? payableOf(tax, withheld, areOwnTurnovers)
    : payableAfter(tax, withheld, areOwnTurnovers, earlier);
  const production =
    mukellef === 'kurum' && spared.isZero()
      ? ofProducer(leaves, tax, payable, taxOfProduction(base, parameters, lawDay))
      : [];
  return {
    durum: 'tamam',
    kind: 'gecici',
    periodLabel: declared.quarter.label,
    tutarlar: {
      ticariKarMinor: profit,
      matrahMinor: estimated(base, sources, adjustments, 'para'),
      hesaplananMinor: tax,
      odenecekMinor: { ...payable, note: [payable.note, ...production, ...unsure].join(' ') },
    },
    ayrinti: { kapsam: turetEtiketi(period).kapsam },
    notlar: [
      adjustments,
      ...(mukellef === 'kurum' && !base.isZero()
        ? spared.isZero()
          ? [GENERAL_RATE_ONLY, ...ifAllProduced(base, parameters, lawDay)]
          : [lessSparedTax(spared), OTHER_RATES_UNKNOWN]
        : []),
      ...(withoutLosses === tax ? [] : [disputedLosses(withoutLosses)]),
      ...unsure,
      ...reliefs.doubts,
      ...(grants ? [grants] : []),
      ...(statement.profitEstimateNote ? [statement.profitEstimateNote] : []),
      ...(!finishedByVouchers && mayHideFinishedWork(leaves) ? [HIDDEN_WORK_NOTE] : []),
    ],
  };
}
