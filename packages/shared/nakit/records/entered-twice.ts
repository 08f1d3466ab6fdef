// What two people may have entered as two records: each of them is expected, so its money would count twice.
import { LEASING } from '../../analiz/accounts/loan-names.ts';
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { productSource, riskTypeOf } from '../../banka/kredi/product.ts';
import type { EngineProduct } from '../../banka/kredi/records.ts';
import { loanDoubt, loansEnteredTwice } from '../../banka/kredi/same-loan.ts';
import { isNear, type Repeated, repeatedIn } from '../../data/repeated.ts';
import { NO_DATE } from '../../dates/compare-keys.ts';
import type { Decimal } from '../../money/decimal.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { fromMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { normalizeForSearch } from '../../text/folding.ts';
import { areOneFirm, firmWords, sameParty } from '../../text/party-key.ts';
import type { DuePayment } from '../daily/due-payments.ts';
import type { MovedMoney } from '../daily/moved-money.ts';
import { inCashScope } from '../daily/scope.ts';
import { dueDescription } from '../periods/maturity-calendar.ts';
import { isPromiseItem } from '../promises/promise-pool.ts';
import type { EngineBalance, EngineCashflowItem, EngineCheque } from './engine-records.ts';
import { paperDoubt, papersEnteredTwice } from './same-paper.ts';
import { cashflowSource, cashflowTitle, chequeSource } from './sources.ts';
import { cashflowMoney, isOpenCashflowItem } from './statuses.ts';

interface Expected {
  /** What the products still ask for. */
  dueItems: readonly DuePayment[];
  movedMoney: readonly MovedMoney[];
  products: readonly EngineProduct[];
  cashflowItems: readonly EngineCashflowItem[];
  balances: readonly EngineBalance[];
  /** With the promissory notes, where these are expected too. */
  cheques?: readonly EngineCheque[];
  companyId?: string;
  labeler: Labeler;
}

const LONGEST_FILLER = 3;
const wordsOf = (item: EngineCashflowItem) =>
  normalizeForSearch(cashflowTitle(item))
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word.length > LONGEST_FILLER);

/** An item with what tells it from others, read once: there may be thousands. */
const namedItem = (item: EngineCashflowItem) => ({
  item,
  isPromise: isPromiseItem(item),
  // What stands for records of its own was made by the program, once for each.
  isOwn: Boolean(item.linkedId) && !isPromiseItem(item),
  numbers: (item.title.match(/\d+/g) ?? []).map(Number),
  party: firmWords(item.comparedAs ?? item.counterparty),
  words: wordsOf(item),
});
type NamedItem = ReturnType<typeof namedItem>;

const lacksOne = <One>(some: readonly One[], others: readonly One[]) =>
  some.some((one) => !others.includes(one));

function isSameItem(a: NamedItem, b: NamedItem): boolean {
  if ((a.isOwn && b.isOwn) || a.isPromise !== b.isPromise) return false;
  // "Fatura 101" and "Fatura 102" are two; "Kira 2026" may be "Ocak 2026 kirası" or "Kira 01/2026".
  if (lacksOne(a.numbers, b.numbers) && lacksOne(b.numbers, a.numbers)) return false;
  if (a.party.length && b.party.length) return areOneFirm(a.party, b.party);
  const shared = a.words.filter((word) => b.words.includes(word)).length;
  // A rounded amount is only told by the same words.
  const least = a.item.amountMinor === b.item.amountMinor ? 1 : Math.min(a.words.length, b.words.length);
  return shared > 0 && shared >= least;
}

/** The rest of an item of which a part was settled stands beside that part, which was written as settled. */
const wasSettledWhole = ({ status, version }: EngineCashflowItem): boolean =>
  cashflowMoney({ status }) === 'moved' && version !== 1;

const loanIssues = ({ products, companyId, labeler }: Expected): Issue[] =>
  loansEnteredTwice(products.filter((product) => inCashScope({ companyId }, product))).map((pair) =>
    issue('urun_iki_kez', 'uyari', `${labeler.bank(pair.row.bankId)} · ${loanDoubt(pair)}`, {
      subjectId: pair.row.id,
      companyId: pair.row.companyId,
      bankId: pair.row.bankId,
      sources: [productSource(pair.row, labeler), productSource(pair.first, labeler)],
    }),
  );

function adviceOn({ first, row }: Repeated<EngineCashflowItem>): string {
  const what = row.kind === 'tahsilat' ? 'tahsilat' : 'ödeme';
  if (isPromiseItem(row)) return 'Aynı söz iki kez girildiyse iki kez sayılır; birini kapatın.';
  if (!isOpenCashflowItem(first))
    return `O kalem gerçekleşti; aynı ${what} ise bu kalemi iptal edin, yoksa bir kez daha sayılır.`;
  return `Aynı ${what} iki kez girildiyse plana da iki kez girer; birini iptal edin. Ayrıysa ikisinin de başlığına belge numarasını yazın.`;
}

const itemIssues = ({ cashflowItems, companyId, labeler }: Expected): Issue[] => {
  const own = cashflowItems.filter((item) => inCashScope({ companyId }, item) && item.amountMinor);
  const open = own.filter(isOpenCashflowItem);
  const [oldest = NO_DATE] = open.map(({ dueDate }) => dueDate).sort();
  const settled = own.filter(
    (item) => wasSettledWhole(item) && (item.dueDate >= oldest || isNear(item.dueDate, oldest)),
  );
  return repeatedIn([...settled, ...open].map(namedItem), {
    keyOf: ({ item }) => `${item.companyId}:${item.kind}:${item.currency}`,
    dayOf: ({ item }) => item.dueDate,
    amountsOf: ({ item }) => [item.amountMinor],
    isSame: isSameItem,
  })
    .map(({ first, row }) => ({ first: first.item, row: row.item }))
    .filter(({ row }) => isOpenCashflowItem(row))
    .map((pair) => {
      const { first, row } = pair;
      return issue(
        'kalem_iki_kez',
        'uyari',
        `${cashflowTitle(row)}: ${formatDateTR(first.dueDate)} tarihli “${cashflowTitle(first)}” kalemiyle aynı tutardadır (${formatMoneyMinor(row.amountMinor, row.currency)}). ${adviceOn(pair)}`,
        {
          subjectId: row.id,
          companyId: row.companyId,
          sources: [cashflowSource(row, labeler), cashflowSource(first, labeler)],
        },
      );
    });
};

const paperIssues = ({ cheques = [], companyId }: Expected): Issue[] =>
  papersEnteredTwice(cheques.filter((cheque) => inCashScope({ companyId }, cheque))).map((pair) =>
    issue('cek_iki_kez', 'uyari', paperDoubt(pair), {
      subjectId: pair.row.id,
      companyId: pair.row.companyId,
      sources: [chequeSource(pair.row), chequeSource(pair.first)],
    }),
  );

/** Taxes, insurances and schools are paid by instalments, too. */
export const ABOUT_LOANS = new RegExp(
  `^(?!.*(?:vergi|\\b(?:mtv|kdv|gv|sgk|ssk|bag-?kur|sigorta|kasko|police|okul|kolej|yapilandir|kredi (?:kayit|garanti fonu)))).*(?:\\b(?:kredi|taksi[dt]|banka|rotatif|kmh|bch|anapara|fa[ck]toring)|${LEASING.source})`,
);
export const isAboutLoans = (item: EngineCashflowItem): boolean =>
  item.kind === 'odeme' && ABOUT_LOANS.test(normalizeForSearch(cashflowTitle(item)));

/**
 * Whether a letter of credit or DBS invoice may pay whom a planned payment pays. A bank's list names no seller at times:
 * then the same foreign amount tells, which hardly comes twice by chance, as a rent in lira does.
 */
function paysSameSeller(product: EngineProduct, item: EngineCashflowItem): boolean {
  if (riskTypeOf(product) !== 'gayrinakdi') return false;
  const [seller, paid] = [product.counterparty ?? null, item.comparedAs ?? item.counterparty];
  if (seller && paid) return sameParty(seller, paid);
  const isNamed = normalizeForSearch(item.title).includes(normalizeForSearch(product.productType));
  return isNamed || sameParty(seller, item.title) || product.currency !== 'TRY';
}

/** What the products still ask for, and what was paid on them since the balances were taken. */
const loanPayments = ({ dueItems, movedMoney, labeler }: Expected) => [
  ...dueItems.map(({ dueDate, amount, ...item }) => ({
    ...item,
    date: dueDate,
    amount,
    text: `${dueDescription({ ...item, dueDate, amount }, labeler)} olarak da plandadır`,
  })),
  ...movedMoney
    .filter(({ source }) => source.table === 'payments')
    .map(({ amountMinor, source, ...money }) => ({
      ...money,
      amount: fromMinor(-amountMinor),
      text: `${formatDateTR(money.date)} günü kredi ödemesi olarak işlendi`,
      sources: [source],
    })),
];

/** What was paid after the last balance comes off the opening. */
const isPaidSince = (
  { settledOn, companyId, currency, ...item }: EngineCashflowItem,
  balances: readonly EngineBalance[],
): boolean =>
  cashflowMoney(item) === 'moved' &&
  settledOn !== null &&
  !balances.some(
    (row) => row.companyId === companyId && row.currency === currency && row.balanceDate >= settledOn,
  );

/** Payments, planned or made, that may be the very instalment, or repayment, that a product's record already holds. */
const loanPaymentsPlannedToo = (expected: Expected): Issue[] => {
  const { cashflowItems, balances, products, companyId, labeler } = expected;
  const keyOf = ({ companyId: of, currency }: { companyId: string; currency: string }, amount: Decimal) =>
    `${of}:${currency}:${amount.toFixed(2)}`;
  const ofLoans = Map.groupBy(loanPayments(expected), (one) => keyOf(one, one.amount));
  const productById = new Map(products.map((product) => [product.id, product]));
  return cashflowItems.flatMap((item) => {
    if (item.kind !== 'odeme' || !inCashScope({ companyId }, item)) return [];
    if (!isOpenCashflowItem(item) && !isPaidSince(item, balances)) return [];
    const title = normalizeForSearch(cashflowTitle(item));
    const isAbout = (bankId: string | null, product: EngineProduct | undefined) =>
      ABOUT_LOANS.test(title) ||
      (bankId !== null && title.includes(normalizeForSearch(labeler.bank(bankId)))) ||
      (product !== undefined && paysSameSeller(product, item));
    const same = ofLoans.get(keyOf(item, fromMinor(item.amountMinor)))?.find(
      ({ date, bankId, productId }) =>
        date &&
        // Many enter the day on which they noted it.
        [item.settledOn, item.dueDate].some((day) => day !== null && isNear(date, day)) &&
        isAbout(bankId, productById.get(productId ?? '')),
    );
    return same
      ? issue(
          'odeme_kredi_olasi_cift',
          'uyari',
          `${cashflowTitle(item)}: aynı tutar ${same.text}. Aynı ödemeyse iki kez sayılır; ödeme kalemini iptal edin.`,
          {
            subjectId: item.id,
            companyId: item.companyId,
            sources: [cashflowSource(item, labeler), ...same.sources],
          },
        )
      : [];
  });
};

export const enteredTwiceIssues = (expected: Expected): Issue[] => [
  ...loanIssues(expected),
  ...itemIssues(expected),
  ...paperIssues(expected),
  ...loanPaymentsPlannedToo(expected),
];
