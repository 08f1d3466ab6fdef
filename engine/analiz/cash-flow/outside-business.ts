import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import { isForeignCurrencyAccount } from '#shared/analiz/accounts/account-currencies.ts';
import {
  INTEREST,
  type Lender,
  OF_GROUP,
  OF_PARTNERS_INTEREST,
} from '#shared/analiz/accounts/current-accounts.ts';
import { LEASING } from '#shared/analiz/accounts/loan-names.ts';
import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import type { RevaluedCash, RevaluedLoan } from '#shared/analiz/revalued-loans.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { creditNetOf, debitNetOf, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { SoldAssets } from '#shared/analiz/unpaid-assets.ts';
import { Decimal, ONE, toMoney, ZERO } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { namesTradeAbroad } from '#shared/sirket/companies/abroad.ts';
import { typeInTitle } from '#shared/sirket/companies/title-type.ts';
import { foldChars } from '#shared/text/folding.ts';
import { areOneFirm, firmWords } from '#shared/text/party-key.ts';
import { REVALUATION } from '#shared/text/revaluation.ts';
import type { BookedAmount } from './cash-flow.ts';
import { type LenderOf, linesOfLender } from './current-accounts.ts';
import { leftValue, soldCost } from './depreciation.ts';
import type { RenewalFund } from './renewal-fund.ts';

/** To whose money an income or expense belongs, if not to that of the business. */
export type CashOwner = 'cash' | 'securities' | 'fixedAssets' | 'debts' | Lender;

interface Rule {
  owner: CashOwner;
  accounts: readonly string[];
  /** Folded names must fit all of them. */
  named?: readonly RegExp[];
}

/** Accounts that hold other income and expenses, too: the sub-account's name tells. */
const MIXED = ['649', '659', '679', '689'];
const SECURITIES =
  /\b(hisse|istirak|bagli ortaklik|menkul|ortaklik pay|pay(lari)? (satis|dev[ir])|tahvil|bono|eurobond)/;
const SALE_OR_VALUE = /\b(satis|deger|devir|devr|elden cik|tasfiye)/;
/** A company that was wound up left its owners more or less than they had paid for their shares. */
const WOUND_UP = /\btasfiye (pay|kar|zarar|gelir|gider|sonuc)/;
const FIXED_ASSETS =
  /\b(duran|varlik|mdv|sabit kiymet|iktisadi kiymet|demirbas|aktif|tasit|binek|oto\b|otomobil|kamyon|forklift|vinc|dukkan|arac(?!ilik|i kurum)|makin|tesis|bina|arsa|arazi|tasinmaz|gayrimenkul)/;
/** A dealer's bonus for the cars that he sold is income of the business. */
const LEAVING =
  /^(?!.*\b(prim|komisyon|yikama|yedek parca|servis)).*\b(satis|sat\.|hurda|pert\b|zayi|imha|terkin|elden cik|(kayit|aktif|envanter)\w* cik)/;
const SOLD = /\b(satis|sat\.)/;
const INSURANCE =
  /^(?!.*\b(onarim|tamir|bakim|servis|trafik|saglik|hayat|emtia|stok|mal\b|mallar|urun|nakliyat|kira|ikame|is durmasi|kar kayb)).*\b(kasko|(sigorta|hasar)\w*\b.*\b(tazmin|bedel|odeme))/;
const EXCHANGE = new RegExp(`\\bkambiyo|${REVALUATION.source}`);
const LOAN = new RegExp(`\\b(kredi(?! kart)|borclan)|${LEASING.source}`);
const OWN_CASH =
  /^(?!.*\b(borc|alacak|cari)).*\b(banka|kasa|mevduat|nakit|dth\b|tevdiat|doviz hesab|hazir deger)/;
/** What was spent on borrowed money stands on both while the year is being closed. */
const FINANCE_COSTS = { booked: ['780', '797'], moved: ['660', '661'] };
const FINANCE = Object.values(FINANCE_COSTS).flat();
const EXCHANGE_RESULTS = ['646', '656'];

/** The first rule that fits an account decides. */
const RULES = defined<readonly Rule[]>(
  [
    { owner: 'securities', accounts: ['645', '655'] },
    { owner: 'securities', accounts: ['642', '654', ...MIXED], named: [SECURITIES, SALE_OR_VALUE] },
    { owner: 'securities', accounts: MIXED, named: [WOUND_UP] },
    {
      owner: 'securities',
      accounts: ['642', ...MIXED],
      named: [/\b(yatirim fon|para piyasasi|likit fon|serbest fon|ppf\b)/],
    },
    { owner: 'fixedAssets', accounts: MIXED, named: [FIXED_ASSETS, LEAVING] },
    { owner: 'debts', accounts: FINANCE, named: [EXCHANGE] },
    { owner: 'debts', accounts: EXCHANGE_RESULTS, named: [LOAN] },
    { owner: 'securities', accounts: EXCHANGE_RESULTS, named: [/\b(menkul|tahvil|bono|eurobond)/] },
    { owner: 'lent', accounts: ['646'], named: [OF_GROUP] },
    { owner: 'borrowed', accounts: ['656'], named: [OF_GROUP] },
    { owner: 'partners', accounts: EXCHANGE_RESULTS, named: [OF_PARTNERS_INTEREST] },
    { owner: 'cash', accounts: EXCHANGE_RESULTS, named: [OWN_CASH] },
    { owner: 'lent', accounts: ['642'], named: [OF_GROUP, INTEREST] },
    { owner: 'borrowed', accounts: FINANCE, named: [OF_GROUP, INTEREST] },
    { owner: 'partners', accounts: ['642', ...FINANCE], named: [OF_PARTNERS_INTEREST, INTEREST] },
  ],
  'MSUGT Tekdüzen Hesap Planı; TMS 7 md. 14, 16, 17, 28 ve 43: satılan varlığın bedeli yatırımdır; değerleme, kur farkı ve hesaba eklenen faiz nakit hareketi değildir.',
  '1994-01-01',
);

const EXPENSES = ['654', '655', '656', '659', '689', ...FINANCE];

/** A closed account has no balance left; its turnover still tells what was booked on it. */
export function resultOn(line: ParsedMizanLine): Decimal {
  const net = creditNetOf(line);
  if (!net.isZero()) return net;
  return isUnder(line.accountCode, EXPENSES)
    ? ZERO.minus(line.debitTotal ?? ZERO)
    : (line.creditTotal ?? ZERO);
}

function ownerOf({ accountCode, accountName }: ParsedMizanLine): CashOwner | undefined {
  const name = foldChars(accountName);
  return RULES.value.find(
    ({ accounts, named = [] }) => isUnder(accountCode, accounts) && named.every((words) => words.test(name)),
  )?.owner;
}

/**
 * Insurance money for a destroyed asset is its price. A loss that is all the assets were worth which left the books tells
 * that nobody bought them; without one, a car may only have been repaired.
 */
function destroyedAssets(
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
): (line: ParsedMizanLine) => boolean {
  if (soldCost(lines).isZero()) return () => false;
  const worth = leftValue(lines, openingLines);
  const results = linesUnder(lines, MIXED).filter((line) => !resultOn(line).isZero());
  const isWholeLoss = (line: ParsedMizanLine) => !worth.isZero() && resultOn(line).negated().equals(worth);
  const ofAssets = results.filter((line) => ownerOf(line) === 'fixedAssets');
  const wasSold = ({ accountName }: ParsedMizanLine) => SOLD.test(foldChars(accountName));
  const wereDestroyed =
    results.some(isWholeLoss) ||
    (worth.isZero() ? !ofAssets.some(wasSold) : ofAssets.some((line) => !wasSold(line)));
  return (line) =>
    isUnder(line.accountCode, MIXED) &&
    (isWholeLoss(line) || (wereDestroyed && INSURANCE.test(foldChars(line.accountName))));
}

/** What exchange rates added to the debts of leases, as far as the names of the costs tell. */
export const leasesRevalued = (lines: readonly ParsedMizanLine[]): Decimal => {
  const named = linesUnder(lines, [...FINANCE_COSTS.booked, ...EXCHANGE_RESULTS]).filter(({ accountName }) =>
    [LEASING, EXCHANGE].every((words) => words.test(foldChars(accountName))),
  );
  return sumOf(named, resultOn).negated();
};

const LOANS = ['30', '40'];

/** Some book the exchange differences of what they owe to suppliers among those of loans. */
function mayOweCurrency(lines: readonly ParsedMizanLine[]): boolean {
  const loans = linesUnder(lines, LOANS);
  return loans.some(isForeignCurrencyAccount) || (loans.length > 0 && !lines.some(isForeignCurrencyAccount));
}

const RESULTS_OF_LOANS = ['642', ...EXCHANGE_RESULTS, ...FINANCE];
/** Up to them an account's name says whose interest or exchange difference it holds. */
const FOR_MONEY = /\b(faiz|adat|finansman|kur)/;

/** Whose current account bears the name of the firm that the interest is called by, as “Ada Lojistik faiz geliri”. */
function lenderNamed(
  { accountCode, accountName }: ParsedMizanLine,
  lines: readonly ParsedMizanLine[],
  lenderOf: LenderOf,
): Lender | undefined {
  const [firm = ''] = foldChars(accountName).split(FOR_MONEY);
  const words = firmWords(firm);
  if (!isUnder(accountCode, RESULTS_OF_LOANS) || words.includes('vadeli')) return undefined;
  return LENDERS.find((lender) =>
    linesOfLender(lines, lender, lenderOf).some((line) => areOneFirm(words, firmWords(line.accountName))),
  );
}

/** What of some income is interest on the money that companies of the group owe, as its accounts are called. */
export const interestOfLent = (lines: readonly ParsedMizanLine[], lenderOf: LenderOf): ParsedMizanLine[] =>
  linesUnder(lines, ['642']).filter(
    (line) => (ownerOf(line) ?? lenderNamed(line, lines, lenderOf)) === 'lent',
  );

const LENDERS = ['partners', 'lent', 'borrowed'] as const;
const isLender = (owner: CashOwner): owner is Lender => LENDERS.some((lender) => lender === owner);

/** What a period put on one side of some accounts, as far as their turnovers or balances tell. */
const bookedOn = (lines: readonly ParsedMizanLine[], side: 'debit' | 'credit'): Decimal =>
  sumOf(lines, (line) =>
    side === 'credit'
      ? Decimal.max(line.creditTotal ?? ZERO, creditNetOf(line))
      : Decimal.max(line.debitTotal ?? ZERO, debitNetOf(line)),
  );

/** Interest is added to the account of whoever owes or lent the money, or was paid like any other. */
function bookedTo(
  lines: readonly ParsedMizanLine[],
  owner: CashOwner | undefined,
  amount: Decimal,
  lenderOf: LenderOf,
): CashOwner | undefined {
  if (!owner || !isLender(owner)) return owner;
  const side = amount.isNegative() ? 'credit' : 'debit';
  return [owner, ...LENDERS].find((one) =>
    bookedOn(linesOfLender(lines, one, lenderOf), side).greaterThanOrEqualTo(amount.abs()),
  );
}

/**
 * The VAT that was added to an account together with its interest. A person who lends charges none, and a company abroad
 * neither charges nor owes it.
 */
function vatOn(
  lines: readonly ParsedMizanLine[],
  owner: CashOwner,
  interest: Decimal,
  rate: Decimal | null,
  lenderOf: LenderOf,
): BookedAmount {
  const isCost = interest.isNegative();
  const all = isLender(owner) ? linesOfLender(lines, owner, lenderOf) : [];
  const own =
    isCost && owner === 'partners' ? all.filter(({ accountName }) => typeInTitle(accountName)) : all;
  const [taxed, ...more] = linesUnder(lines, [isCost ? '191' : '391']);
  const isFree = own.some(isForeignCurrencyAccount);
  const vat = toMoney(interest.times(rate ?? ZERO));
  // Each invoice rounds its own VAT.
  const holds = (some: readonly ParsedMizanLine[], side: 'debit' | 'credit', amount: Decimal) =>
    bookedOn(some, side).plus(ONE).greaterThanOrEqualTo(amount.abs());
  return taxed &&
    !isFree &&
    !vat.isZero() &&
    holds(own, isCost ? 'credit' : 'debit', interest.plus(vat)) &&
    holds([taxed, ...more], isCost ? 'debit' : 'credit', vat)
    ? { value: vat, sources: [mizanRef(taxed, vat)] }
    : { value: ZERO, sources: [] };
}

const HOLDERS: readonly (readonly [CashOwner, readonly string[]])[] = [
  ['cash', ['10']],
  ['securities', ['11', '24']],
  ['debts', LOANS],
];
/** Their money is financing, or an investment: which of them gained or lost makes no difference to that. */
const SAME_ACTIVITY: readonly (readonly CashOwner[])[] = [
  ['debts', 'borrowed', 'partners'],
  ['securities', 'lent'],
];
const TRADE = ['12', '15', '32', '34'];
/** Their accounts seldom name the currency in which suppliers abroad are owed, or customers there have paid ahead. */
const OWED_IN_TRADE = ['15', '32', '34', '42'];

/**
 * Whose the exchange results are, whatever their accounts are called, where all that is held or owed in a currency is of
 * one kind. As the lira falls, what is held gains and what is owed loses.
 */
function exchangeOwners(
  lines: readonly ParsedMizanLine[],
  lenderOf: LenderOf,
): Readonly<Record<'gain' | 'loss', CashOwner | undefined>> {
  const foreign = linesUnder(lines, ['1', '2', '3', '4']).filter(isForeignCurrencyAccount);
  const ownersOn = (classes: readonly string[]) => [
    ...new Set(
      linesUnder(foreign, classes).map(
        (line) => HOLDERS.find(([, accounts]) => isUnder(line.accountCode, accounts))?.[0] ?? lenderOf(line),
      ),
    ),
  ];
  const nameTradeAbroad = (accounts: readonly string[]) =>
    linesUnder(lines, accounts).some(({ accountName }) => namesTradeAbroad(accountName));
  const tradesAbroad = linesUnder(lines, ['601']).length > 0 || nameTradeAbroad(TRADE);
  const [held, owed] = [ownersOn(['1', '2']), ownersOn(['3', '4'])];
  const only = (owners: typeof held) =>
    owners.length > 1
      ? SAME_ACTIVITY.find((activity) => owners.every((owner) => owner && activity.includes(owner)))?.find(
          (owner) => owners.includes(owner),
        )
      : owners[0];
  const holder = tradesAbroad ? undefined : only(held);
  const ower = nameTradeAbroad(OWED_IN_TRADE) ? undefined : only(owed);
  return { gain: held.length ? holder : ower, loss: owed.length ? ower : holder };
}

/**
 * What of the period's result was no money of the business, income above zero and expenses below: the gain on what was sold
 * came with its price, and a loan that grew with its currency brought nothing. Where no name tells, vouchers may.
 */
export function outsideBusiness(
  lines: readonly ParsedMizanLine[],
  vatRate: Decimal | null,
  lenderOf: LenderOf,
  revalued: readonly RevaluedLoan[] = [],
  ownCurrency: readonly RevaluedCash[] = [],
  openingLines: readonly ParsedMizanLine[] = [],
  moves: readonly CashlessMove[] = [],
  soldAssets: readonly SoldAssets[] = [],
): Record<CashOwner, BookedAmount> {
  const results = linesUnder(lines, ['6', '78', '79']);
  const isDestroyed = destroyedAssets(lines, openingLines);
  const ofExchange = exchangeOwners(lines, lenderOf);
  const lenderOn = (code: string | undefined) => {
    const account = code && lines.find((line) => postedCode(line) === code);
    return account ? lenderOf(account) : undefined;
  };
  const added = Map.groupBy(moves, ({ addedTo }) => lenderOn(addedTo));
  const ofVouchers = [
    { owner: 'debts' as const, booked: revalued },
    { owner: 'cash' as const, booked: ownCurrency },
    { owner: 'fixedAssets' as const, booked: soldAssets },
    ...LENDERS.map((owner) => ({ owner, booked: added.get(owner) ?? [] })),
  ];
  const owned = results.flatMap((line) => {
    const amount = resultOn(line);
    const named = ownerOf(line) ?? (isDestroyed(line) ? 'fixedAssets' : undefined);
    const told = ofVouchers.flatMap(({ owner, booked }) => {
      const own = booked.filter(({ accountCode }) => !named && accountCode === postedCode(line));
      return own.length ? [{ line, amount: sumOf(own, ({ minor }) => minorToDecimal(minor)), owner }] : [];
    });
    if (told.length) return told;
    const isExchange = isUnder(line.accountCode, EXCHANGE_RESULTS);
    const owner =
      named ??
      lenderNamed(line, lines, lenderOf) ??
      (isExchange ? ofExchange[amount.isNegative() ? 'loss' : 'gain'] : undefined);
    return [{ line, amount, owner: bookedTo(lines, owner, amount, lenderOf) }];
  });
  const of = (owner: CashOwner): BookedAmount => {
    const all = owned.filter((one) => one.owner === owner && !one.amount.isZero());
    if (owner === 'debts' && all.length && !revalued.length && !mayOweCurrency(lines))
      return { value: ZERO, sources: [] };
    const on = (accounts: readonly string[]) => all.filter(({ line }) => isUnder(line.accountCode, accounts));
    const sum = (some: typeof all) => sumOf(some, ({ amount }) => amount);
    const [booked, moved] = [on(FINANCE_COSTS.booked), on(FINANCE_COSTS.moved)];
    const repeated = sum(booked).abs().greaterThan(sum(moved).abs()) ? moved : booked;
    const counted = all.filter((one) => !repeated.includes(one));
    const taxes = [true, false].map((isCost) =>
      vatOn(
        lines,
        owner,
        sum(counted.filter(({ amount }) => amount.isNegative() === isCost)),
        vatRate,
        lenderOf,
      ),
    );
    return {
      value: toMoney(sum(counted).plus(sumOf(taxes, ({ value }) => value))),
      sources: [
        ...counted.map(({ line, amount }) => mizanRef(line, amount)),
        ...taxes.flatMap(({ sources }) => sources),
      ],
    };
  };
  return {
    cash: of('cash'),
    securities: of('securities'),
    fixedAssets: of('fixedAssets'),
    debts: of('debts'),
    partners: of('partners'),
    lent: of('lent'),
    borrowed: of('borrowed'),
  };
}

/**
 * The exchange differences of loans that some assets bear, as costs below zero: nobody lent or paid them. Without vouchers an
 * account of their own tells.
 */
export function exchangeOn(
  groups: readonly string[],
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[],
  revalued: readonly RevaluedLoan[] = [],
): BookedAmount {
  const assets = linesUnder(lines, groups);
  const ofVouchers = assets.flatMap((line) => {
    const own = revalued.filter(({ accountCode }) => accountCode === postedCode(line));
    return own.length ? [{ line, amount: sumOf(own, ({ minor }) => minorToDecimal(minor)) }] : [];
  });
  const isNamed = ({ accountName }: ParsedMizanLine) =>
    [EXCHANGE, LOAN].every((words) => words.test(foldChars(accountName)));
  const before = new Map(openingLines.map((line) => [postedCode(line), debitNetOf(line)]));
  const byName = assets
    .filter(isNamed)
    .map((line) => ({ line, amount: (before.get(postedCode(line)) ?? ZERO).minus(debitNetOf(line)) }));
  const counted = ofVouchers.length ? ofVouchers : byName.filter(({ amount }) => !amount.isZero());
  return {
    value: toMoney(sumOf(counted, ({ amount }) => amount)),
    sources: counted.map(({ line, amount }) => mizanRef(line, amount)),
  };
}

/** Once vouchers were read, another ledger tells no more. */
const apartWith = (account: string, areVouchersRead: boolean) =>
  `${areVouchersRead ? '' : 'Dönem sonu değerlemesini gösteren muavin yüklenip analiz yeniden çalıştırıldığında ya da '}“${account}” adlı bir alt hesapta izlendiğinde ayrılır.`;
const UNNAMED_EXCHANGE =
  'Dövizli mali borçların kur farkı hesap adlarından anlaşılmıyor: nakit hareketi değildir, ama işletme ve finansman tutarlarına girer.';
const UNNAMED_CASH_EXCHANGE =
  'Dövizli kasa ve banka hesaplarının kur farkı hesap adlarından anlaşılmıyor: bir faaliyetin parası değildir, ama işletme tutarına girer.';
const UNNAMED_SALE =
  'Kayıttan çıkan duran varlıkların satış kârı veya zararı hesap adlarından anlaşılmıyor: 679 veya 689 hesabındaysa yatırımdan gelen para işletme tutarında görünür.';

const UNNAMED_INTEREST =
  'Grup şirketleriyle faiz hesap adlarından anlaşılmıyor: cari hesaplarına eklendiyse nakit hareketi değildir, ama işletme tutarına ve o hesapların değişimine girer. “Grup faiz geliri” veya “Grup faiz gideri” adlı bir alt hesapta izlendiğinde ayrılır.';

/** Interest that may have been added to what companies of the group owe or lent. */
function mayBeGroupInterest(lines: readonly ParsedMizanLine[], lenderOf: LenderOf): boolean {
  const ofFirms = LENDERS.flatMap((lender) =>
    linesOfLender(lines, lender, lenderOf).filter(
      ({ accountName }) => lender !== 'partners' || typeInTitle(accountName),
    ),
  );
  const isOfBanks = (name: string) => [LOAN, OWN_CASH].some((words) => words.test(name));
  return linesUnder(lines, ['642', ...FINANCE]).some((line) => {
    const [amount, name] = [resultOn(line), foldChars(line.accountName)];
    const side = amount.isNegative() ? 'credit' : 'debit';
    return (
      !amount.isZero() &&
      INTEREST.test(name) &&
      !isOfBanks(name) &&
      !ownerOf(line) &&
      !lenderNamed(line, lines, lenderOf) &&
      bookedOn(ofFirms, side).greaterThanOrEqualTo(amount.abs())
    );
  });
}

/** What the accounts' names leave open. */
export function unnamedResults(
  lines: readonly ParsedMizanLine[],
  { cash, debts, fixedAssets }: Record<CashOwner, BookedAmount>,
  { put }: RenewalFund,
  /** None where vouchers tell whose interest it is. */
  lenderOf?: LenderOf,
  areVouchersRead = false,
): string[] {
  const holds = (accounts: readonly string[]) =>
    linesUnder(lines, accounts).some((line) => !ownerOf(line) && !resultOn(line).isZero());
  const foreignDebt = linesUnder(lines, LOANS).some(isForeignCurrencyAccount);
  const foreignCash = linesUnder(lines, ['10']).some(isForeignCurrencyAccount);
  const wasSold = fixedAssets.value.isZero() && put.value.isZero() && soldCost(lines).greaterThan(0);
  return [
    ...(debts.value.isZero() && foreignDebt && holds(EXCHANGE_RESULTS)
      ? [`${UNNAMED_EXCHANGE} ${apartWith('Kredi kur farkı', areVouchersRead)}`]
      : []),
    ...(cash.value.isZero() && foreignCash && holds(EXCHANGE_RESULTS)
      ? [`${UNNAMED_CASH_EXCHANGE} ${apartWith('Banka kur farkı', areVouchersRead)}`]
      : []),
    ...(wasSold && holds(['679', '689']) ? [UNNAMED_SALE] : []),
    ...(lenderOf && mayBeGroupInterest(lines, lenderOf) ? [UNNAMED_INTEREST] : []),
  ];
}
