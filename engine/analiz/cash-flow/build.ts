/*
 * Builds the indirect cash flow statement from a period's result and the changes between opening
 * and closing balances. foundIn first gathers the changes and corrections; three builders turn
 * that one result into items, which are totalled per activity. The totals plus the exchange effect
 * on cash are then compared with the actual change in cash, and the difference is reported with
 * the statement. Without a net result no statement is made, but an object of the same shape that
 * carries the reason.
 */
import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import type { RevaluedCash, RevaluedLoan } from '#shared/analiz/revalued-loans.ts';
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { SoldAssets, UnpaidAssets } from '#shared/analiz/unpaid-assets.ts';
import { combineSum } from '#shared/money/combine.ts';
import { type Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { type Figure, missing } from '#shared/money/figure.ts';
import { formatTRY } from '#shared/text/display.ts';
import { financingItems, investingItems, operatingItems } from './activities.ts';
import type { BookedAmount, CashflowLine, IndirectCashflow } from './cash-flow.ts';
import { commentsOf } from './comments.ts';
import type { KnownAccount } from './current-accounts.ts';
import { type PeriodDepreciation, REVALUATION_FUND } from './depreciation.ts';
import { CASH_GROUP, type Found, foundIn } from './found.ts';
import type { Item } from './items.ts';
import { openedHigherNote } from './opened-otherwise.ts';
import { unnamedResults } from './outside-business.ts';

/**
 * The optional lists tell "not read" from "read and empty": notesOn tests cashlessMoves and
 * revaluedCash for being defined. Passing an empty array in place of undefined therefore changes
 * which notes appear.
 */
export interface CashflowInput {
  lines: readonly ParsedMizanLine[];
  openingLines: readonly ParsedMizanLine[];
  sheet: BalanceSheet;
  /** The period's net result. */
  netProfit: Figure;
  depreciation: PeriodDepreciation | null;
  /** That of interest; null when it isn't known. */
  vatRate: Decimal | null;
  revaluedLoans?: readonly RevaluedLoan[] | undefined;
  /** None where neither vouchers nor a ledger were read. */
  revaluedCash?: readonly RevaluedCash[] | undefined;
  /** None without vouchers. */
  cashlessMoves?: readonly CashlessMove[] | undefined;
  /** Fixed assets that were traded on credit, as the ledger tells it. */
  unpaidAssets?: readonly UnpaidAssets[] | undefined;
  /** The gain on those that were sold, as the ledger tells it. */
  soldAssets?: readonly SoldAssets[] | undefined;
  /** Accounts of other receivables and debts that are another company's of the group. */
  groupAccounts?: readonly KnownAccount[] | undefined;
}

function notesOn(
  { lines, unpaidAssets, cashlessMoves, revaluedCash }: CashflowInput,
  { outside, renewalFund, revaluation, leased, isRestated, carriedHigher, cashless, lenderOf }: Found,
): string[] {
  // The notes keep this order, and each appears when its case occurred. Cashless moves are
  // recognised by their sources, not their amount, because moves in opposite directions can add up
  // to zero and still need the explanation.
  return [
    ...(revaluation.greaterThan(0) ? [revaluationNote(revaluation)] : []),
    ...(leased.isZero() ? [] : [leasedNote(leased)]),
    ...(cashless(() => true).sources.length ? [CASHLESS_NOTE] : []),
    ...(unpaidAssets?.some(({ minor }) => minor) ? [UNPAID_NOTE] : []),
    ...(isRestated ? [RESTATED_NOTE] : []),
    ...(carriedHigher.value.isZero() ? [] : [openedHigherNote(carriedHigher)]),
    ...unnamedResults(
      lines,
      outside,
      renewalFund,
      cashlessMoves ? undefined : lenderOf,
      revaluedCash !== undefined,
    ),
  ];
}

/** The cash that the period's result and the changes of the balance sheet brought or took. */
export function buildIndirectCashflow(input: CashflowInput): IndirectCashflow {
  const { netProfit } = input;
  // A result of exactly zero passes, since a Decimal is an object; it is the unknown result that
  // ends here.
  if (!netProfit.value)
    return noCashflow('Dönem net sonucu bilinmediği için dolaylı nakit akış tablosu üretilemedi.');
  // All three builders must work from this one result: amounts taken out of one section and put
  // into another match only if they are the same.
  const found = foundIn(input, netProfit.value);
  const operating = operatingItems(input, found);
  const investing = investingItems(input, found);
  const financing = financingItems(found);
  const figures = {
    faaliyet: totalOf(operating, 'İşletme faaliyetlerinden nakit akışı'),
    yatirim: totalOf(investing, 'Yatırım faaliyetlerinden nakit akışı'),
    finansman: totalOf(financing, 'Finansman faaliyetlerinden nakit akışı'),
  };
  const exchange = found.outside.cash;
  // The exchange effect belongs to no section total, so it has to be added here to match the
  // balance sheet, whose cash includes it. A section without a value counts as zero.
  const flow = sumOf(Object.values(figures), ({ value }) => value ?? ZERO).plus(exchange.value);
  const balanceChange = found.changes.get(CASH_GROUP) ?? ZERO;
  // Positive when the items explain more cash than the balance sheet shows: a flow of 120 against
  // a change of 100 gives 20. Rounding comes after the subtraction, so that two rounded amounts
  // can't create a difference of their own.
  const difference = toMoney(flow.minus(balanceChange));
  return {
    available: true,
    reason: null,
    lines: [
      ...partLines('İşletme faaliyetleri', operating, 'İşletme faaliyetlerinden net nakit', figures.faaliyet),
      ...partLines('Yatırım faaliyetleri', investing, 'Yatırım faaliyetlerinden net nakit', figures.yatirim),
      ...partLines(
        'Finansman faaliyetleri',
        financing,
        'Finansman faaliyetlerinden net nakit',
        figures.finansman,
      ),
      ...(exchange.value.isZero() ? [] : [exchangeLine(exchange)]),
      { kind: 'TOPLAM', label: 'Nakitteki net değişim', amount: toMoney(flow), note: null, sources: [] },
    ],
    faaliyetNakit: wholeOf(figures.faaliyet),
    yatirimNakit: wholeOf(figures.yatirim),
    finansmanNakit: wholeOf(figures.finansman),
    figures,
    kurEtkisi: exchange.value,
    bilancoNakitDegisimi: balanceChange,
    fark: difference,
    yorum: [...commentsOf(figures, netProfit.value, difference), ...notesOn(input, found)],
  };
}

/** A flow that lacks the depreciation is shown as a part, but nothing may be measured by it. */
const wholeOf = ({ status, value }: Figure): Decimal | null => (status === 'kismi' ? null : value);

/**
 * Fields that hold lists are empty and amounts are null, never zero, so that an unknown flow can't
 * pass for a flow of nothing. The three figures share one object that carries the reason.
 */
export function noCashflow(reason: string): IndirectCashflow {
  const none = missing(reason, [], [], 'para');
  return {
    available: false,
    reason,
    lines: [],
    faaliyetNakit: null,
    yatirimNakit: null,
    finansmanNakit: null,
    figures: { faaliyet: none, yatirim: none, finansman: none },
    kurEtkisi: null,
    bilancoNakitDegisimi: null,
    fark: null,
    yorum: [],
  };
}

/**
 * Unlike the notes on revaluation and leasing, this one tells the reader that the amounts above do
 * contain the non-cash part.
 */
const RESTATED_NOTE =
  'Dönemde enflasyon düzeltmesi farkı kaydedilmiş (502, 503, 648, 658 veya 698): düzeltme nakit hareketi değildir, ama yukarıdaki yatırım, finansman ve işletme tutarlarına girer.';

const revaluationNote = (amount: Decimal) =>
  `Duran varlıkların yeniden değerleme artışı (${REVALUATION_FUND}) ${formatTRY(amount)} nakit hareketi değildir; yatırım ve finansman tutarlarına katılmadı.`;

const leasedNote = (amount: Decimal) =>
  `Finansal kiralamayla edinilen ${formatTRY(amount)} duran varlık için nakit ödenmedi; yatırım ve finansman tutarlarına katılmadı, kira ödemeleri mali borçlardadır.`;

const UNPAID_NOTE =
  'Veresiye alınan veya satılan duran varlıkların bedeli, muavine göre ödendiğinde yatırım tutarına girer. Satıcının ya da alıcının hesabında başka borçlar da varsa, bedele ya da taksidine eşit olmayan ödemeler önce onlara sayıldı.';

const CASHLESS_NOTE =
  'Ayni konan sermaye, sermayeye eklenen ortak alacağı, aynı firmanın cari hesapları arasındaki mahsup ve stokla duran varlık arasındaki aktarım nakit hareketi değildir; fişlerden veya hesap hareketlerinden tanınanlar tutarlara katılmadı.';

/**
 * Each item's whole figure goes into the sum, not just its value. wholeOf later reads the status
 * of this total to hold back a partial one.
 */
const totalOf = (items: readonly Item[], label: string): Figure =>
  combineSum(
    items.map(({ figure }) => figure),
    'para',
    label,
  );

/**
 * Serves items and section totals alike, so a total keeps its own note and sources in the table.
 */
const lineOf = (kind: CashflowLine['kind'], { label, figure }: Item): CashflowLine => ({
  kind,
  label,
  amount: figure.value,
  note: figure.note ?? null,
  sources: figure.sources,
});

/** It belongs to none of the three activities (TMS 7 md. 28). */
const exchangeLine = ({ value, sources }: BookedAmount): CashflowLine => ({
  kind: 'KALEM',
  label: 'Kur değişiminin nakde etkisi',
  amount: value,
  note: 'Dövizli kasa ve bankaların değeri kurla değişti; bu tutar hiçbir faaliyetten gelmedi.',
  sources,
});

/**
 * The total is passed in, not added up again, so the table shows the very figure that the result
 * also returns under figures. The heading row has a null amount to tell it from an item of zero.
 */
const partLines = (
  heading: string,
  items: readonly Item[],
  totalLabel: string,
  total: Figure,
): CashflowLine[] => [
  { kind: 'BASLIK', label: heading, amount: null, note: null, sources: [] },
  ...items.map((item) => lineOf('KALEM', item)),
  lineOf('TOPLAM', { label: totalLabel, figure: total }),
];
