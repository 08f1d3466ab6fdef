/*
 * Turns one book's data into its VAT summary, its withholding summary and an estimate of its
 * provisional tax. Each builder branches on the basis of the data or on its context: entries are
 * summed one by one, an entered summary yields its ready totals, and what neither can tell becomes
 * a missing figure with a reason. Legal rates come from the parameter set by code and day, and a
 * rate that isn't found stops the calculation instead of being assumed. The functions keep no
 * state, so a caller passes the exemption, the collected income or the withheld tax from one step
 * to the next.
 */
import { PURCHASE_KINDS, SALES_KINDS, SPENDING_KINDS } from '#shared/analiz/defter/entries.ts';
import {
  CORPORATE_TAX_RATE_CODE,
  FREELANCE_WITHHOLDING_RATE_CODE,
  GV_TARIFE_ORAN_1,
  PROVISIONAL_PERIOD_COUNT_CODE,
} from '#shared/analiz/defter/parameters.ts';
import type { BookPart } from '#shared/analiz/defter/spans.ts';
import { combineDiff, combineSum } from '#shared/money/combine.ts';
import { type Decimal, HUNDRED, ZERO } from '#shared/money/decimal.ts';
import { estimated, type Figure, figure, missing } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { lawDayWithin } from '#shared/parametre/tax-year.ts';
import { type ParameterSet, parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { VAT_RATES } from '#shared/sheets/vat-rates.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import {
  type CompanyType,
  provisionalTaxExemption,
  WITHOUT_PARTNERS,
} from '#shared/sirket/companies/company-types.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatFraction } from '#shared/text/numbers.ts';
import type {
  BookBalances,
  BookEngineEntry,
  ProvisionalTaxEstimate,
  VatRateSlice,
  VatSummary,
  WithholdingSummary,
} from './records.ts';
import { type BookData, earned, ofKinds, sumEntries, totalsFigure } from './totals.ts';
import { CARRIED_RULE, type CarriedVat, declaredVat, PAYABLE_RULE } from './vat-returns.ts';

/**
 * These selectors go to sumEntries, which uses the chosen one to drop entries whose amount is
 * zero, to add up and to give each listed source its amount. A VAT total therefore lists VAT
 * amounts, not the entries' own.
 */
const vatOf = ({ vat }: BookEngineEntry) => vat;
const withheldVatOf = ({ vatWithheld }: BookEngineEntry) => vatWithheld;
const withholdingOf = ({ withholding }: BookEngineEntry) => withholding;
const amountOf = ({ amount }: BookEngineEntry) => amount;

/**
 * Names what is lacking but carries no sources, as nothing was calculated from any record.
 */
const notComputed = (note: string, names: readonly string[] = []) => missing(note, [], names, 'para');

/** Whoever owes no such tax has nothing to bring. */
const notOwed = (note: string): Figure => ({ ...notComputed(note), notCalculable: true });

/** What is left above zero; status and sources stay those of the value. */
const clipped = (value: Decimal | null, from: Figure, note: string): Figure =>
  value ? { ...from, value: value.lt(0) ? ZERO : value, note } : from;

/** What a day's VAT is of sales at several rates is no rate of its own. */
const rateOf = ({ vatRate }: BookEngineEntry): string | null =>
  [0, ...VAT_RATES].some((rate) => vatRate.times(HUNDRED).eq(rate)) ? vatRate.toFixed(2) : null;

/** Highest rate first; sales at several rates that the book doesn't part have none. */
export function vatByRate(sales: readonly BookEngineEntry[]): VatRateSlice[] {
  // The key is a string such as "0.20" because a Map compares objects by identity: two equal
  // Decimals would open two groups. Entries whose rate is not a listed one share the null key.
  const groups = Map.groupBy(sales, rateOf);
  // A null rate sorts as -1 and so comes after the 0 % slice: 0.20, 0.10, 0.00, null.
  return Array.from(groups, ([rate, entries]) => ({
    rate,
    base: sumEntries(entries, amountOf),
    vat: sumEntries(entries, vatOf),
  })).sort((a, b) => Number(b.rate ?? -1) - Number(a.rate ?? -1));
}

/** Why such a company's income usually bears no VAT. */
function untaxedSales(companyType: CompanyType, bookType: BookType): string | null {
  // The company type is asked before the book type, so an organisation without partners gets this
  // reason even if its book is a simple-method one. Null for everybody else means that no
  // exemption applies.
  if (WITHOUT_PARTNERS.includes(companyType))
    return 'Dernek, vakıf ve site yönetiminin aidat ve bağış geliri KDV’ye tabi değildir (KDVK md. 1): ödenen KDV indirilemez, giderlerin maliyetine girer (md. 30/a).';
  return bookType === 'basit_usul'
    ? 'Basit usulde satışlar KDV’den müstesnadır (KDVK md. 17/4-a): ödenen KDV indirilemez, alışların ve giderlerin maliyetine girer (md. 30/a).'
    : null;
}

/**
 * Why a book has no VAT to deduct. Whoever has VAT on a sale of the year, as an association's business or a simple-method
 * taxpayer who gave the exemption up (KDVK md. 18/1), deducts like everybody else.
 */
export function vatExemption(
  { companyType, bookType }: Pick<TaxContext, 'companyType' | 'bookType'>,
  yearEntries: readonly BookEngineEntry[],
  balances: BookBalances | null,
): string | null {
  // Entries take precedence: the summary's total is consulted when the year has no entry at all.
  // One sale with VAT other than zero is enough, whereas the summary's total must be above zero.
  const taxed =
    ofKinds(yearEntries, SALES_KINDS).some(({ vat }) => !vat.isZero()) ||
    (yearEntries.length === 0 && balances?.totals?.vatCalculated?.gt(0));
  // Sales without VAT don't make an ordinary company exempt: untaxedSales gives null for it too,
  // and its purchases stay deductible.
  return taxed ? null : untaxedSales(companyType, bookType);
}

export const EXEMPTION_GIVEN_UP =
  'Satışlarda KDV bulunduğu için basit usuldeki KDV istisnasından vazgeçildiği kabul edildi (KDVK md. 18/1): alışların KDV’si maliyete eklenmedi, indirildi.';

/** What the book can't part: an association's business from the association itself. */
export function mixedBookNotes(
  { companyType, ofAssociation, bookType }: Pick<TaxContext, 'companyType' | 'ofAssociation' | 'bookType'>,
  isTaxed: boolean,
): string[] {
  // The branches return at once, so a book gets one note at most. A book already known as the
  // association's business needs neither, because estimateProvisionalTax then takes the corporate
  // rate by itself.
  if (ofAssociation) return [];
  if (companyType === 'DIGER' && bookType !== 'serbest_meslek')
    return [
      'Dernek veya vakfın iktisadi işletmesi gelir vergisi değil kurumlar vergisi öder (KVK md. 1 ve 2): bu defter onunsa geçici vergiyi kurumlar vergisi oranıyla hesaplayın.',
    ];
  // Without VAT on sales there is nothing to warn about, as vatExemption then rules out any
  // deduction for such a company.
  return WITHOUT_PARTNERS.includes(companyType) && isTaxed
    ? [
        'Satışlarda KDV var: yalnız iktisadi işletmenin alış ve giderlerinin KDV’si indirilir. Derneğin, vakfın ya da sitenin kendi giderlerinin KDV’si indirilmez, maliyetine girer (KDVK md. 30/a); bu defterde ikisi ayrılamaz.',
      ]
    : [];
}

/**
 * An exemption overrides everything else here. The carried VAT is used when entries are known; a
 * summary's result leaves it out.
 */
export interface VatContext {
  bookType: BookType;
  /** Why there is none. */
  exemption: string | null;
  carriedVat: CarriedVat | null;
}

export function buildVatSummary(data: BookData, { bookType, exemption, carriedVat }: VatContext): VatSummary {
  if (exemption) {
    // One figure object stands in all the fields, so a consumer must not change it in place. Its
    // notCalculable flag tells "nothing is owed" from "data is missing".
    const none = notOwed(exemption);
    return {
      calculated: none,
      deductible: none,
      withheldOnSales: none,
      withheldOnPurchases: none,
      net: none,
      payable: none,
      carriedForward: none,
      salesBase: none,
      byRate: [],
    };
  }
  // VAT goes by the documents of the span, not by data.entries, which follow the profit: a fee can
  // be invoiced in one span and paid in another.
  if (data.basis === 'kayit') {
    const parts = vatFromEntries(data.documents);
    const period = bookType === 'basit_usul' ? 'ceyrek' : 'ay';
    // Only the sources of the net figure are handed on; its value would mislead, since returns are
    // settled one after another. With 60 to pay in January and 100 to deduct in February the net
    // is -40, yet 60 was paid and 100 is carried forward.
    return { ...parts, ...declaredVat(data.documents, parts.net, carriedVat, period) };
  }
  const parts = vatFromSummary(data);
  const { net } = parts;
  // A summary has one pair of totals for the whole span, so it is settled as if it were a single
  // return: a net of 30 gives 30 payable and 0 carried, a net of -30 the reverse. If the net is
  // unknown, both results keep its explanation.
  return {
    ...parts,
    payable: clipped(net.value, net, PAYABLE_RULE),
    carriedForward: clipped(net.value?.neg() ?? null, net, CARRIED_RULE),
  };
}

/**
 * The two omitted fields depend on the basis: declaredVat works them out return by return, a
 * summary derives them from its net.
 */
type VatParts = Omit<VatSummary, 'payable' | 'carriedForward'>;

/**
 * VAT withheld by customers is taken off the calculated VAT, because the seller doesn't pay it:
 * 200 calculated, 100 withheld and 60 deductible leave a net of 40. VAT withheld on purchases is
 * reported beside it and doesn't enter the net. It is summed over the spending kinds, while the
 * deduction runs over the purchase kinds.
 */
function vatFromEntries(entries: readonly BookEngineEntry[]): VatParts {
  const sales = ofKinds(entries, SALES_KINDS);
  const purchases = ofKinds(entries, PURCHASE_KINDS);
  const calculated = sumEntries(sales, vatOf);
  const deductible = sumEntries(purchases, vatOf);
  const withheldOnSales = sumEntries(sales, withheldVatOf);
  return {
    calculated,
    deductible,
    withheldOnSales,
    withheldOnPurchases: sumEntries(ofKinds(entries, SPENDING_KINDS), withheldVatOf),
    net: combineDiff(combineDiff(calculated, withheldOnSales, 'para'), deductible, 'para'),
    salesBase: sumEntries(sales, amountOf),
    byRate: vatByRate(sales),
  };
}

const WITHHELD_VAT = 'tevkif edilen KDV';

/**
 * Serves both a summary and a book with no data at all. In the latter case totals is null, so each
 * total comes out as missing instead of zero.
 */
function vatFromSummary({ balances, basis }: BookData): VatParts {
  const totals = basis === 'ozet' ? balances?.totals : null;
  const calculated = totalsFigure(balances, totals?.vatCalculated, 'hesaplanan KDV');
  const deductible = totalsFigure(balances, totals?.vatDeductible, 'indirilecek KDV');
  const withheld = missing(
    'Dönem özetinde tevkif edilen KDV ayrıca girilmez; defter kayıtları yüklendiğinde hesaplanır.',
    [],
    [WITHHELD_VAT],
    'para',
  );
  // Withheld VAT can't be subtracted here, so a known net is marked partial, and payable and
  // carriedForward inherit that status. A net of zero is still known: a Decimal is an object and
  // therefore truthy.
  const net = combineDiff(calculated, deductible, 'para');
  // Other income joins the sales base when both were entered. Sales alone are taken as they are,
  // but other income alone leaves the base missing.
  const { sales, otherIncome } = totals ?? {};
  return {
    calculated,
    deductible,
    withheldOnSales: withheld,
    withheldOnPurchases: withheld,
    net: net.value
      ? {
          ...net,
          status: 'kismi',
          missing: [WITHHELD_VAT],
          note: 'Tevkif edilen KDV bilinmediği için sonuç kısmidir.',
        }
      : net,
    salesBase: totalsFigure(
      balances,
      sales && otherIncome ? sales.plus(otherIncome) : sales,
      'satış hasılatı',
    ),
    byRate: [],
  };
}

/**
 * The part supplies both the day on which rates are looked up and the provisional period. ofRent
 * is merely tested for being set, and then rules provisional tax out.
 */
export interface TaxContext {
  companyType: CompanyType;
  /** Of `BookSummaryInput`. */
  ofAssociation?: boolean | undefined;
  name?: string | undefined;
  naceCode?: string | null | undefined;
  bookType: BookType;
  part: BookPart;
  parameters: ParameterSet | undefined;
  /** Of `BookSummaryInput`. */
  ofRent?: string | undefined;
}

/** A rate above zero that held on the day. */
function rateOn(parameters: ParameterSet | undefined, code: string, date: string): Decimal | null {
  // Zero counts as not found. That keeps impliedIncome from dividing by zero and a provisional
  // estimate from showing no tax because of an empty rate.
  const rate = parameterDecimal(resolveParameter(parameters, code, date));
  return rate?.gt(0) ? rate : null;
}

const EXCESSIVE_WITHHOLDING =
  'Kesilen stopaj, tahsil edilen hasılatın tevkifat oranıyla bulunabilecek tutarını aşıyor; tahsilat kaydı eksik veya stopaj tutarı hatalı olabilir.';

/** Tax is set off once its income is declared (GVK md. 121): that of an unpaid fee waits. */
export function buildWithholdingSummary(
  { entries, basis, balances }: BookData,
  collectedIncome: Figure | null,
  context: TaxContext,
): WithholdingSummary {
  const known = basis === 'kayit';
  // From entries, tax withheld on sales without an earnedOn day is left out. The summary's total
  // can't be split that way and is taken as entered.
  const onIncome = known
    ? sumEntries(earned(ofKinds(entries, SALES_KINDS)), withholdingOf)
    : totalsFigure(balances, basis === 'ozet' ? balances?.totals?.withholding : null, 'kesilen stopaj');
  const onExpenses = known
    ? sumEntries(ofKinds(entries, SPENDING_KINDS), withholdingOf)
    : missing(
        'Giderlerde kesilen stopaj yalnız defter kayıtlarından hesaplanır.',
        [],
        ['gider stopajı'],
        'para',
      );
  // The cross-check is for freelance books. Withheld tax of zero still passes, as it is a known
  // value, and implies an income of zero.
  if (context.bookType !== 'serbest_meslek' || !onIncome.value)
    return { onIncome, onExpenses, impliedBase: null, warning: null };
  const impliedBase = impliedIncome(onIncome, onIncome.value, context);
  // Equal amounts raise no warning, nor does an unknown on either side. With 20 withheld at 20 %
  // the implied income is 100: a collected income of 90 brings the warning, 100 or more doesn't.
  const exceeds = collectedIncome?.value && impliedBase.value?.gt(collectedIncome.value);
  return { onIncome, onExpenses, impliedBase, warning: exceeds ? EXCESSIVE_WITHHOLDING : null };
}

/**
 * Reverses the withholding: amount divided by rate. One rate, that of the part's last day, is
 * applied to the whole amount.
 */
function impliedIncome({ sources }: Figure, withheld: Decimal, context: TaxContext): Figure {
  const date = context.part.endDate;
  const code = FREELANCE_WITHHOLDING_RATE_CODE;
  const rate = rateOn(context.parameters, code, date);
  if (!rate)
    return missing(
      `Serbest meslek tevkifat oranı (${code}) ${formatDateTR(date)} tarihinde yasal parametre defterinde bulunamadığı için stopaja tabi tahmini hasılat hesaplanmadı; Parametreler ekranından oranı ekleyin.`,
      sources,
      [code],
      'para',
    );
  const shown = formatFraction(rate, 0);
  return estimated(
    withheld.div(rate),
    [...sources, src('parametre', code, `Serbest meslek tevkifat oranı ${shown}`)],
    `Kesilen stopajın tevkifat oranına (${shown}) bölünmesiyle bulunan, stopaja tabi tahmini hasılattır.`,
    'para',
  );
}

/** A part with a return begins with its fiscal year, whose values it has. */
const lawDayOfPart = (part: BookPart) => lawDayWithin(part, part.endDate);

/** Whether provisional tax is declared for the part; for the fourth quarter the law has changed its mind twice. */
export function isProvisionalPart(part: BookPart, parameters: ParameterSet | undefined): boolean {
  // A null period means that the part ends no provisional period. Periods 1 to 3 need no
  // parameter. The fourth counts if the parameter says 4 or more: 3 gives false, and so does a
  // value that isn't found.
  const { provisionalPeriod } = part;
  if (provisionalPeriod === null) return false;
  if (provisionalPeriod < 4) return true;
  const periods = rateOn(parameters, PROVISIONAL_PERIOD_COUNT_CODE, lawDayOfPart(part));
  return periods?.gte(provisionalPeriod) ?? false;
}

/**
 * Both rules must keep the same shape, since taxOn accepts either. The note goes out with the
 * estimate, so it has to name exactly what the calculation leaves out.
 */
const OF_PERSON = {
  code: GV_TARIFE_ORAN_1,
  rateName: 'Gelir vergisi ilk dilim oranı',
  note: 'Dönem kazancına gelir vergisi tarifesinin ilk dilim oranı uygulanır, hasılattan kesilen stopaj düşülür. Genç girişimci istisnası (GVK mükerrer md. 20), teknokent istisnası, Ar-Ge ve hizmet ihracatı indirimi, geçmiş yıl zararı (GVK md. 88) ve önceki dönemlerde ödenen geçici vergi düşülmez; hepsini Geçici Vergi Hesabı düşer.',
};
const OF_CORPORATION = {
  code: CORPORATE_TAX_RATE_CODE,
  rateName: 'Kurumlar vergisi oranı',
  note: 'Dernek veya vakfın iktisadi işletmesi kurumlar vergisi öder (KVK md. 1 ve 2): dönem kazancına onun oranı uygulanır, hasılattan kesilen stopaj düşülür. İstisna ve indirimler, geçmiş yıl zararı ve önceki dönemlerde ödenen geçici vergi düşülmez; hepsini Geçici Vergi Hesabı düşer.',
};

const NONE_OF_RENT =
  'Taşınmaz kirasından geçici vergi ödenmez (GVK mükerrer md. 120). Taşınmaz bir ticari işletmeye kayıtlıysa kirasını KDV’siyle, kiradan başka bir işi varsa o işin NACE kodunu şirket kartına yazın: geçici vergi o zaman hesaplanır.';

/** The year's provisional tax up to the end of the part. A loss bears none, and what was withheld beyond it is not paid back here. */
export function estimateProvisionalTax(
  profit: Figure,
  withheld: Figure,
  { companyType, ofAssociation, name, naceCode, bookType, part, parameters, ofRent }: TaxContext,
): ProvisionalTaxEstimate | null {
  // Three outcomes must stay distinct: null when no return falls on this part, applicable false
  // when the taxpayer owes none, and applicable true with missing figures when only the rate is
  // lacking.
  if (!isProvisionalPart(part, parameters)) return null;
  const note = ofRent ? NONE_OF_RENT : provisionalTaxExemption(companyType, { bookType, naceCode, name });
  if (note) {
    const none = notOwed(note);
    return { applicable: false, base: profit, computed: none, estimate: none, note };
  }
  const date = lawDayOfPart(part);
  const rule = ofAssociation ? OF_CORPORATION : OF_PERSON;
  const rate = rateOn(parameters, rule.code, date);
  if (!rate) {
    const note = `${rule.rateName} (${rule.code}) ${formatDateTR(date)} tarihinde yasal parametre defterinde bulunamadığı için geçici vergi hesaplanmadı; Parametreler ekranından oranı ekleyin.`;
    const none = notComputed(note, [rule.code]);
    return { applicable: true, base: profit, computed: none, estimate: none, note };
  }
  const computed = taxOn(profit, rate, rule);
  // The tax before set-off stays visible in computed. A profit of 1,000 at 15 % gives 150: with
  // 100 withheld the estimate is 50, with 200 withheld the difference of -50 is shown as 0.
  const due = combineDiff(computed, withheld, 'para', 'Geçici vergi');
  return {
    applicable: true,
    base: profit,
    computed,
    estimate: clipped(due.value, due, rule.note),
    note: rule.note,
  };
}

function taxOn(profit: Figure, rate: Decimal, { code, rateName }: typeof OF_PERSON): Figure {
  // An unknown profit passes on its own sources and missing names, so the reader sees the original
  // gap and not just a missing tax.
  const { value, sources, status, missing: names } = profit;
  if (!value) return missing('Kazanç bilinmediği için geçici vergi hesaplanmadı.', sources, names, 'para');
  const source = src('parametre', code, `${rateName} ${formatFraction(rate, 0)}`);
  // The result is never better than an estimate, and a partial profit keeps the tax partial.
  return figure(value.gt(0) ? value.times(rate) : ZERO, [...sources, source], {
    status: status === 'kismi' ? 'kismi' : 'tahmini',
    unit: 'para',
    missing: names,
  });
}

export const revenueOf = (sales: Figure, otherIncome: Figure): Figure =>
  combineSum([sales, otherIncome], 'para', 'Hasılat');
