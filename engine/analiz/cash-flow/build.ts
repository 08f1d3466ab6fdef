import { CURRENT_ACCOUNTS, DIVIDEND, type Lender } from '#shared/analiz/accounts/current-accounts.ts';
import { ACCRUED_INTEREST, COMPANY_CARD } from '#shared/analiz/accounts/loan-names.ts';
import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import type { RevaluedCash, RevaluedLoan } from '#shared/analiz/revalued-loans.ts';
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { SoldAssets, UnpaidAssets } from '#shared/analiz/unpaid-assets.ts';
import { combineSum } from '#shared/money/combine.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { type Figure, missing } from '#shared/money/figure.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { BookedAmount, CashflowLine, IndirectCashflow } from './cash-flow.ts';
import { cashlessMover } from './cashless.ts';
import { commentsOf } from './comments.ts';
import { creditTrades } from './credit-trades.ts';
import { type KnownAccount, lenderFinder } from './current-accounts.ts';
import { type PeriodDepreciation, REVALUATION_FUND, releasedFund, wasRestated } from './depreciation.ts';
import { dividendsOwed } from './dividends.ts';
import { earlierTaxOf } from './earlier-tax.ts';
import { grantFundOf } from './grant-fund.ts';
import {
  type AccountsSpec,
  accountsItem,
  balanceOf,
  bookedItem,
  depreciationItem,
  derivedItem,
  groupChanges,
  type Item,
  type ItemSpec,
  ifAny,
  investmentItem,
  plus,
  withBooked,
  without,
} from './items.ts';
import { leasedAssets } from './leases.ts';
import { lateDepreciation, openedHigher, openedHigherNote } from './opened-otherwise.ts';
import { exchangeOn, outsideBusiness, unnamedResults } from './outside-business.ts';
import { renewalFundOf } from './renewal-fund.ts';

const TAXES: ItemSpec = { label: 'Ödenecek vergi ve karşılıklardaki değişim', groups: ['36', '37', '47'] };
const STOCKS: ItemSpec = { label: 'Stoklardaki ve inşaat maliyetlerindeki değişim', groups: ['15', '17'] };
const OPERATING: readonly ItemSpec[] = [
  { label: 'Ticari alacaklardaki değişim', groups: ['12', '22'] },
  STOCKS,
  { label: 'Ticari borçlardaki değişim', groups: ['32', '42'] },
  { label: 'Alınan avanslardaki ve hakedişlerdeki değişim', groups: ['34', '35', '44'] },
];
const SECURITIES: ItemSpec = {
  label: 'Menkul kıymet ve mali duran varlık hareketleri',
  groups: ['11', '24'],
};
const FIXED_ASSETS: ItemSpec = { label: 'Duran varlık yatırımları (net)', groups: ['25', '26', '27'] };
const DEBTS: ItemSpec = { label: 'Mali borçlardaki değişim', groups: ['30', '40'] };

/**
 * What partners lend their company and take out of it is financing, as in the direct method (TMS 7 md. 17). Money borrowed
 * within a group is financing, money lent there an investment (TMS 7 md. 16 and 17).
 */
const LENDERS: Readonly<Record<Lender, string>> = {
  partners: 'Ortaklara borçlar ve ortaklardan alacaklardaki değişim',
  borrowed: 'İştiraklere, bağlı ortaklıklara ve grup şirketlerine borçlardaki değişim',
  lent: 'İştiraklerden, bağlı ortaklıklardan ve grup şirketlerinden alacaklardaki değişim',
};

/** Stands among the loans, but is paid for goods, services and interest. */
const CARDS_AND_INTEREST: AccountsSpec = {
  label: 'Kredi kartı borçlarındaki ve işlemiş kredi faizlerindeki değişim',
  accounts: ['300', '303', '304', '309', '400', '409'],
  only: new RegExp(`${COMPANY_CARD.source}|${ACCRUED_INTEREST.source}`),
};
/** The part of a dividend that the tax office gets. */
const DIVIDEND_TAX: AccountsSpec = {
  label: 'Ödenecek kâr payı stopajındaki değişim',
  accounts: ['360'],
  only: DIVIDEND,
};
const ASSETS_FOR_SALE: AccountsSpec = {
  label: 'Elden çıkarılacak duran varlıklardaki değişim',
  accounts: ['294', '299'],
  except: /^(?!.*duran).*\bstok/,
};

/** The shares that a company gets for another's revalued assets (MSUGT, 523). */
const FREE_SHARES_FUND = '523';
const CASH_GROUP = '10';
const NAMED_GROUPS = [
  CASH_GROUP,
  ...[...OPERATING, TAXES, SECURITIES, FIXED_ASSETS, DEBTS].flatMap(({ groups }) => groups),
];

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

/** The cash that the period's result and the changes of the balance sheet brought or took. */
export function buildIndirectCashflow({
  lines,
  openingLines,
  sheet,
  netProfit,
  depreciation,
  vatRate,
  revaluedLoans,
  revaluedCash,
  cashlessMoves,
  unpaidAssets,
  soldAssets,
  groupAccounts,
}: CashflowInput): IndirectCashflow {
  if (!netProfit.value)
    return noCashflow('Dönem net sonucu bilinmediği için dolaylı nakit akış tablosu üretilemedi.');
  const opening = buildBalanceSheet(openingLines);
  const changes = groupChanges(sheet, opening);
  const cashless = cashlessMover(lines, openingLines, cashlessMoves);
  const derive = (spec: ItemSpec, holds = (code: string) => isUnder(code, spec.groups)) =>
    withBooked(
      derivedItem(spec, changes),
      cashless(({ accountCode }) => holds(accountCode)),
    );
  const ofAccounts = (spec: AccountsSpec) => accountsItem(spec, sheet, opening);
  // Also of groups that stand empty on both days, as the VAT that came with a merged company and was netted since.
  const isEquity = (code: string) => code.startsWith('5');
  const isOther = (code: string) => !isUnder(code, NAMED_GROUPS) && !isEquity(code);
  const equityGroups = [...changes.keys()].filter(isEquity);
  const otherGroups = [...changes.keys()].filter(isOther);

  const lenderOf = lenderFinder([lines, openingLines], groupAccounts);
  const ofLender = (lender: Lender) =>
    withBooked(
      ofAccounts({
        label: LENDERS[lender],
        accounts: CURRENT_ACCOUNTS[lender],
        holds: (account) => lenderOf(account) === lender,
      }),
      cashless((account) => lenderOf(account) === lender),
    );
  const outside = outsideBusiness(
    lines,
    vatRate,
    lenderOf,
    revaluedLoans,
    revaluedCash,
    openingLines,
    cashlessMoves,
    soldAssets,
  );
  const [exchangeInStocks, exchangeInAssets] = [STOCKS.groups, FIXED_ASSETS.groups].map((groups) =>
    exchangeOn(groups, lines, openingLines, revaluedLoans),
  ) as [BookedAmount, BookedAmount];
  // What came with a merged company, or as capital, was bought of nobody.
  const traded = lines.filter((line) => !cashless((moved) => moved === line).sources.length);
  const onCredit = creditTrades(
    { lines: traded, openingLines, gains: () => outside },
    {
      lines: openingLines,
      openingLines: [],
      gains: () => outsideBusiness(openingLines, vatRate, lenderOf),
    },
    vatRate,
    lenderOf,
    unpaidAssets,
  );
  const dividends = dividendsOwed(lines, openingLines, lenderOf, cashlessMoves);
  const earlierTax = earlierTaxOf(lines, openingLines);
  const renewalFund = renewalFundOf(lines, openingLines);
  const leased = leasedAssets(lines, openingLines);
  const raised = (fund: string) => raisedBy(fund, sheet, opening);
  const equity = derive(
    { label: 'Sermaye, kâr payı ve diğer özkaynak hareketleri', groups: equityGroups },
    isEquity,
  );
  const ofOwners = (equity.figure.value ?? ZERO).minus(netProfit.value).plus(earlierTax.value);
  const revaluation = raised(REVALUATION_FUND).minus(releasedFund(lines, openingLines, ofOwners));
  const freeShares = raised(FREE_SHARES_FUND);
  const raisedWithoutMoney = revaluation.plus(freeShares).plus(renewalFund.put.value);
  const granted = grantFundOf(lines, openingLines, ofOwners.minus(raisedWithoutMoney));
  const isRestated = restatedIn(sheet, opening);
  const ofEquity = [netProfit.value, raisedWithoutMoney, granted.value];
  // What the period earned and what only raised the books stand in equity too, but are no payments of the owners.
  const paidByOwners = plus(
    equity,
    earlierTax.value.plus(renewalFund.used.value).minus(sumOf(ofEquity, (amount) => amount)),
  );
  const carriedHigher = openedHigher(lines, changes, {
    netProfit: netProfit.value,
    ofOwners: isRestated ? ZERO : (paidByOwners.figure.value ?? ZERO),
  });
  const lateDepreciated = lateDepreciation(lines, openingLines, carriedHigher);
  const partners = ofLender('partners');
  const borrowed = ofLender('borrowed');
  const lent = ofLender('lent');
  const cards = ofAccounts(CARDS_AND_INTEREST);
  const dividendTax = ofAccounts(DIVIDEND_TAX);
  const forSale = ofAccounts(ASSETS_FOR_SALE);

  const operating: Item[] = [
    { label: 'Dönem net kârı (zararı)', figure: netProfit },
    depreciationItem(depreciation),
    ...bookedItem(
      'Dövizli kasa ve bankaların kur farkı',
      'nakdin değerini değiştirir, ama bir faaliyetin parası değildir; en altta ayrı gösterilir.',
      outside.cash,
    ),
    ...bookedItem(
      'Menkul kıymet ve duran varlık kârı (-) veya zararı',
      'satış bedelinin tamamı yatırım faaliyetlerindedir, değerleme nakit hareketi değildir.',
      outside.securities,
      outside.fixedAssets,
    ),
    ...bookedItem(
      'Mali borçların kur farkı',
      'borcu değiştirir, ama nakit hareketi değildir; ödenen kısmı finansman faaliyetlerindedir.',
      outside.debts,
      exchangeInStocks,
    ),
    ...bookedItem(
      'Ortaklarla ve grup şirketleriyle faiz',
      'varsa KDV’siyle cari hesaplarına eklenir; ödenen kısmı o hesapların hareketindedir.',
      outside.partners,
      outside.lent,
      outside.borrowed,
    ),
    ...bookedItem(
      'Henüz alınmayan kâr paylarındaki değişim',
      'gelir yazıldığında borçlu şirketin cari hesabına girer, ödenince para olur; verilen ödünç değildir.',
      dividends,
    ),
    ...bookedItem(
      'Ödenmemiş duran varlık ve pay bedellerindeki değişim',
      'borç veya alacak yazıldı, ama para hareketi değildir; bedel ödendiğinde yatırım tutarına girer.',
      onCredit.securities,
      onCredit.fixedAssets,
    ),
    ...bookedItem(
      'Yenileme fonundan kullanılan',
      'amortismanı karşıladı ya da gelire aktarıldı; nakit hareketi değildir.',
      renewalFund.used,
    ),
    ...bookedItem(
      'Özel fonda tutulan kurum destekleri',
      'gelir yazılmadı, ama para olarak kurumdan geldi; ortakların koyduğu sermaye değildir.',
      { ...granted, value: granted.value.negated() },
    ),
    ...bookedItem(
      'Önceki yılın kârından ayrılan vergi',
      'açılış mizanında henüz ayrılmamıştı; özkaynaktan çıkışı ortaklara ödeme değildir.',
      earlierTax,
    ),
    ...bookedItem(
      'Açılışın önceki yılın kapanışından farkı',
      'geçmiş yılların sonucu açılışta daha yüksek; karşılığı öbür satırlardaki değişimlerdedir, ortakların koyduğu para değildir.',
      { ...carriedHigher, value: lateDepreciated.minus(carriedHigher.value) },
    ),
    ...OPERATING.map((spec) => derive(spec)),
    without(derive(TAXES), dividendTax),
    ...ifAny(cards),
    [partners, borrowed, lent, forSale].reduce(
      without,
      derive({ label: 'Diğer varlık ve borçlardaki değişim', groups: otherGroups }, isOther),
    ),
  ];
  const investing: Item[] = [
    [outside.securities, onCredit.securities].reduce(withBooked, plus(derive(SECURITIES), freeShares)),
    [outside.fixedAssets, renewalFund.put, onCredit.fixedAssets].reduce(
      withBooked,
      investmentItem(
        plus(
          derive(FIXED_ASSETS),
          revaluation.plus(leased).plus(lateDepreciated).minus(exchangeInAssets.value),
        ),
        depreciation,
        onCredit.fixedAssets.value.isZero(),
      ),
    ),
    ...ifAny(forSale),
    ...ifAny([outside.lent, dividends].reduce(withBooked, lent)),
  ];
  const financing: Item[] = [
    [outside.debts, exchangeInStocks, exchangeInAssets].reduce(
      withBooked,
      without(plus(derive(DEBTS), leased.negated()), cards),
    ),
    withBooked(partners, outside.partners),
    ...ifAny(withBooked(borrowed, outside.borrowed)),
    plus(paidByOwners, carriedHigher.value.negated()),
    ...ifAny(dividendTax),
  ];
  const figures = {
    faaliyet: totalOf(operating, 'İşletme faaliyetlerinden nakit akışı'),
    yatirim: totalOf(investing, 'Yatırım faaliyetlerinden nakit akışı'),
    finansman: totalOf(financing, 'Finansman faaliyetlerinden nakit akışı'),
  };
  const exchange = outside.cash;
  const flow = sumOf(Object.values(figures), ({ value }) => value ?? ZERO).plus(exchange.value);
  const balanceChange = changes.get(CASH_GROUP) ?? ZERO;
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
    yorum: [
      ...commentsOf(figures, netProfit.value, difference),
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
    ],
  };
}

/** A flow that lacks the depreciation is shown as a part, but nothing may be measured by it. */
const wholeOf = ({ status, value }: Figure): Decimal | null => (status === 'kismi' ? null : value);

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

/** What raised assets and equity without any payment. The fund shrinks when it is turned into capital. */
const raisedBy = (fund: string, sheet: BalanceSheet, opening: BalanceSheet): Decimal =>
  Decimal.max(ZERO, balanceOf(sheet, [fund]).minus(balanceOf(opening, [fund])));

const restatedIn = (sheet: BalanceSheet, opening: BalanceSheet): boolean =>
  wasRestated(
    (accounts) => balanceOf(sheet, accounts),
    (accounts) => balanceOf(opening, accounts),
  );

const totalOf = (items: readonly Item[], label: string): Figure =>
  combineSum(
    items.map(({ figure }) => figure),
    'para',
    label,
  );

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
