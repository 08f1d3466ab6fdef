// What two people may have entered as two records: each of them is expected, so its money would count twice.
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { productLabel, productSource } from '../../banka/kredi/product.ts';
import type { EngineProduct } from '../../banka/kredi/records.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import type { Decimal } from '../../money/decimal.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { fromMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { foldText, normalizeForSearch, serialKey } from '../../text/folding.ts';
import { partyKey } from '../../text/party-key.ts';
import type { DuePayment } from '../daily/due-payments.ts';
import type { MovedMoney } from '../daily/moved-money.ts';
import { inCashScope } from '../daily/scope.ts';
import { dueDescription } from '../periods/maturity-calendar.ts';
import { isPromiseItem } from '../promises/promise-pool.ts';
import { isOpenCheque } from './cheques.ts';
import type { EngineCashflowItem, EngineCheque } from './engine-records.ts';
import { cashflowSource, cashflowTitle, chequeSource, chequeTitle } from './sources.ts';
import { cashflowMoney, isOpenCashflowItem } from './statuses.ts';

interface Expected {
  /** What the products still ask for. */
  dueItems: readonly DuePayment[];
  movedMoney: readonly MovedMoney[];
  products: readonly EngineProduct[];
  cashflowItems: readonly EngineCashflowItem[];
  /** With the promissory notes, where these are expected too. */
  cheques?: readonly EngineCheque[];
  companyId?: string;
  labeler: Labeler;
}

/** One writes down the day of the agreement or the due day, another the business day on which the money moved. */
const DAYS_APART = 3;
const isNear = (a: string, b: string) => Math.abs(daysBetween(a, b) ?? Infinity) <= DAYS_APART;

/** Neither of them says otherwise. */
const mayEqual = (a: string | null | undefined, b: string | null | undefined) => !a || !b || a === b;

const amountsOf = ({ usedAmountMinor, currentRiskMinor }: EngineProduct) =>
  [usedAmountMinor, currentRiskMinor].filter((minor) => minor);

/** At least one of the days is known of both records, and none differs. */
function haveSameDays(days: readonly (readonly [string | null, string | null])[]): boolean {
  const known = days.flatMap(([one, other]) => (one && other ? isNear(one, other) : []));
  return known.length > 0 && !known.includes(false);
}

const isSameLoan = (a: EngineProduct, b: EngineProduct): boolean =>
  mayEqual(a.cashNoncash, b.cashNoncash) &&
  amountsOf(a).some((minor) => amountsOf(b).includes(minor)) &&
  haveSameDays([
    [a.usedDate, b.usedDate],
    [a.maturityDate, b.maturityDate],
  ]) &&
  mayEqual(a.contractNo && serialKey(a.contractNo), b.contractNo && serialKey(b.contractNo)) &&
  mayEqual(partyKey(a.counterparty ?? null), partyKey(b.counterparty ?? null)) &&
  // A bank's list holds each of its lines once.
  !(a.importKey && b.importKey);

const LONGEST_FILLER = 3;
const wordsOf = (item: EngineCashflowItem) =>
  normalizeForSearch(cashflowTitle(item))
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word.length > LONGEST_FILLER);

const isSameItem = (a: EngineCashflowItem, b: EngineCashflowItem): boolean => {
  const [one, other] = [partyKey(a.counterparty), partyKey(b.counterparty)];
  const words = wordsOf(b);
  // What stands for records of its own was made by the program, once for each.
  if (a.linkedId && b.linkedId) return false;
  return (
    isNear(a.dueDate, b.dueDate) &&
    (one && other ? one === other : wordsOf(a).some((word) => words.includes(word)))
  );
};

/** Each record with the first before it that may be the same one. */
function repeatedIn<Row>(
  rows: readonly Row[],
  keyOf: (row: Row) => string,
  isSame: (a: Row, b: Row) => boolean,
) {
  return [...Map.groupBy(rows, keyOf).values()].flatMap((group) =>
    group.flatMap((row, index) => {
      const first = group.slice(0, index).find((before) => isSame(before, row));
      return first ? [{ first, row }] : [];
    }),
  );
}

const loansEnteredTwice = ({ products, companyId, labeler }: Expected): Issue[] =>
  repeatedIn(
    products.filter((product) => inCashScope({ companyId }, product) && product.status === 'aktif'),
    (product) => `${product.companyId}:${product.bankId}:${product.currency}`,
    isSameLoan,
  ).map(({ first, row }) =>
    issue(
      'urun_iki_kez',
      'uyari',
      `${productLabel(row, labeler)}: ${productLabel(first, labeler)} ile aynı banka, tutar ve tarihtedir. Aynı borç iki kez girildiyse ödemesi ve riski de iki kez sayılır; birini arşive alın. Ayrı borçlarsa ikisine de sözleşme numarasını yazın.`,
      {
        subjectId: row.id,
        companyId: row.companyId,
        bankId: row.bankId,
        sources: [productSource(row, labeler), productSource(first, labeler)],
      },
    ),
  );

/** The rest of an item of which a part was settled stands beside that part, which was written as settled. */
const wasSettledWhole = ({ status, version }: EngineCashflowItem): boolean =>
  cashflowMoney({ status }) === 'moved' && version !== 1;

const itemsEnteredTwice = ({ cashflowItems, companyId, labeler }: Expected): Issue[] => {
  const own = cashflowItems.filter(
    (item) => inCashScope({ companyId }, item) && !isPromiseItem(item) && item.amountMinor,
  );
  return repeatedIn(
    [...own.filter(wasSettledWhole), ...own.filter(isOpenCashflowItem)],
    (item) => `${item.companyId}:${item.kind}:${item.currency}:${item.amountMinor}`,
    isSameItem,
  )
    .filter(({ row }) => isOpenCashflowItem(row))
    .map(({ first, row }) => {
      const what = row.kind === 'tahsilat' ? 'tahsilat' : 'ödeme';
      const advice = isOpenCashflowItem(first)
        ? `Aynı ${what} iki kez girildiyse plana da iki kez girer; birini iptal edin.`
        : `O kalem gerçekleşti; aynı ${what} ise bu kalemi iptal edin, yoksa bir kez daha sayılır.`;
      return issue(
        'kalem_iki_kez',
        'uyari',
        `${cashflowTitle(row)}: ${formatDateTR(first.dueDate)} tarihli “${cashflowTitle(first)}” kalemiyle aynı tutardadır (${formatMoneyMinor(row.amountMinor, row.currency)}). ${advice}`,
        {
          subjectId: row.id,
          companyId: row.companyId,
          sources: [cashflowSource(row, labeler), cashflowSource(first, labeler)],
        },
      );
    });
};

/** "S-001" and "S1" are one number. */
const paperKey = ({ chequeNo }: EngineCheque) =>
  foldText(chequeNo)
    .replaceAll(' ', '')
    .replace(/(?<!\d)0+(?=\d)/g, '');

const papersEnteredTwice = ({ cheques = [], companyId }: Expected): Issue[] =>
  repeatedIn(
    cheques.filter((cheque) => inCashScope({ companyId }, cheque) && isOpenCheque(cheque)),
    (cheque) =>
      [cheque.companyId, cheque.direction, cheque.currency, cheque.amountMinor, paperKey(cheque)].join(':'),
    (a, b) =>
      a.isNote === b.isNote &&
      isNear(a.dueDate, b.dueDate) &&
      mayEqual(partyKey(a.counterparty), partyKey(b.counterparty)),
  ).map(({ first, row }) =>
    issue(
      'cek_iki_kez',
      'uyari',
      `${chequeTitle(row)}: “${chequeTitle(first)}” ile aynı numara, tutar ve vadededir (${formatMoneyMinor(row.amountMinor, row.currency)}). Aynı ${row.isNote ? 'senet' : 'çek'} iki kez girildiyse iki kez sayılır; birini arşive alın.`,
      {
        subjectId: row.id,
        companyId: row.companyId,
        sources: [chequeSource(row), chequeSource(first)],
      },
    ),
  );

const ABOUT_LOANS = /\b(kredi|taksit|banka)/;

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

/** Planned payments that may be the very instalment, or repayment, that a product's record already holds. */
const loanPaymentsPlannedToo = (expected: Expected): Issue[] => {
  const { cashflowItems, companyId, labeler } = expected;
  const keyOf = ({ companyId: of, currency }: { companyId: string; currency: string }, amount: Decimal) =>
    `${of}:${currency}:${amount.toFixed(2)}`;
  const ofLoans = Map.groupBy(loanPayments(expected), (one) => keyOf(one, one.amount));
  return cashflowItems.flatMap((item) => {
    if (item.kind !== 'odeme' || !isOpenCashflowItem(item) || !inCashScope({ companyId }, item)) return [];
    const title = normalizeForSearch(cashflowTitle(item));
    const isAbout = (bankId: string | null) =>
      ABOUT_LOANS.test(title) ||
      (bankId !== null && title.includes(normalizeForSearch(labeler.bank(bankId))));
    const same = ofLoans
      .get(keyOf(item, fromMinor(item.amountMinor)))
      ?.find(({ date, bankId }) => date && isNear(date, item.dueDate) && isAbout(bankId));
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
  ...loansEnteredTwice(expected),
  ...itemsEnteredTwice(expected),
  ...papersEnteredTwice(expected),
  ...loanPaymentsPlannedToo(expected),
];
