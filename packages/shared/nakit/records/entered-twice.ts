// What two people may have entered as two records: each of them is expected, so its money would count twice.
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { productLabel, productSource, riskTypeOf } from '../../banka/kredi/product.ts';
import type { EngineProduct } from '../../banka/kredi/records.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { fromMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { normalizeForSearch, serialKey } from '../../text/folding.ts';
import { partyKey } from '../../text/party-key.ts';
import type { DuePayment } from '../daily/due-payments.ts';
import { inCashScope } from '../daily/scope.ts';
import { dueDescription } from '../periods/maturity-calendar.ts';
import { isPromiseItem } from '../promises/promise-pool.ts';
import type { EngineCashflowItem } from './engine-records.ts';
import { cashflowSource, cashflowTitle } from './sources.ts';
import { isOpenCashflowItem } from './statuses.ts';

interface Expected {
  /** What the products still ask for. */
  dueItems: readonly DuePayment[];
  products: readonly EngineProduct[];
  cashflowItems: readonly EngineCashflowItem[];
  companyId?: string;
  labeler: Labeler;
}

/** One invoice's day may be written down as that of the agreement or as the next business day. */
const DAYS_APART = 3;
const isNear = (a: string, b: string) => Math.abs(daysBetween(a, b) ?? Infinity) <= DAYS_APART;

/** Neither of them says otherwise. */
const mayEqual = (a: string | null | undefined, b: string | null | undefined) => !a || !b || a === b;
const bothEqual = (a: string | null, b: string | null) => a !== null && a === b;

const amountsOf = ({ usedAmountMinor, currentRiskMinor }: EngineProduct) =>
  [usedAmountMinor, currentRiskMinor].filter((minor) => minor);

const isSameLoan = (a: EngineProduct, b: EngineProduct): boolean =>
  riskTypeOf(a) === riskTypeOf(b) &&
  amountsOf(a).some((minor) => amountsOf(b).includes(minor)) &&
  mayEqual(a.usedDate, b.usedDate) &&
  mayEqual(a.maturityDate, b.maturityDate) &&
  (bothEqual(a.usedDate, b.usedDate) || bothEqual(a.maturityDate, b.maturityDate)) &&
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

const itemsEnteredTwice = ({ cashflowItems, companyId, labeler }: Expected): Issue[] =>
  repeatedIn(
    cashflowItems.filter(
      (item) =>
        inCashScope({ companyId }, item) &&
        isOpenCashflowItem(item) &&
        !isPromiseItem(item) &&
        item.amountMinor,
    ),
    (item) => `${item.companyId}:${item.kind}:${item.currency}:${item.amountMinor}`,
    isSameItem,
  ).map(({ first, row }) =>
    issue(
      'kalem_iki_kez',
      'uyari',
      `${cashflowTitle(row)}: ${formatDateTR(first.dueDate)} tarihli “${cashflowTitle(first)}” kalemiyle aynı tutardadır (${formatMoneyMinor(row.amountMinor, row.currency)}). Aynı ${row.kind === 'tahsilat' ? 'tahsilat' : 'ödeme'} iki kez girildiyse plana da iki kez girer; birini iptal edin.`,
      {
        subjectId: row.id,
        companyId: row.companyId,
        sources: [cashflowSource(row, labeler), cashflowSource(first, labeler)],
      },
    ),
  );

const ABOUT_LOANS = /\b(kredi|taksit|banka)/;

/** Planned payments that may be the very instalment, or repayment, that a product's record already asks for. */
const loanPaymentsPlannedToo = ({ cashflowItems, dueItems, companyId, labeler }: Expected): Issue[] => {
  const keyOf = (one: { companyId: string; currency: string }, amount: string) =>
    `${one.companyId}:${one.currency}:${amount}`;
  const due = Map.groupBy(dueItems, (one) => keyOf(one, one.amount.toFixed(2)));
  return cashflowItems.flatMap((item) => {
    if (item.kind !== 'odeme' || !isOpenCashflowItem(item) || !inCashScope({ companyId }, item)) return [];
    const text = normalizeForSearch(cashflowTitle(item));
    const same = due
      .get(keyOf(item, fromMinor(item.amountMinor).toFixed(2)))
      ?.find(
        ({ dueDate, bankId }) =>
          dueDate &&
          isNear(dueDate, item.dueDate) &&
          (ABOUT_LOANS.test(text) || text.includes(normalizeForSearch(labeler.bank(bankId)))),
      );
    if (!same) return [];
    const loan = dueDescription(same, labeler);
    return issue(
      'odeme_kredi_olasi_cift',
      'uyari',
      `${cashflowTitle(item)}: aynı tutar ${loan} olarak da plandadır. Aynı ödemeyse iki kez sayılır; ödeme kalemini iptal edin.`,
      {
        subjectId: item.id,
        companyId: item.companyId,
        sources: [cashflowSource(item, labeler), ...same.sources],
      },
    );
  });
};

export const enteredTwiceIssues = (expected: Expected): Issue[] => [
  ...loansEnteredTwice(expected),
  ...itemsEnteredTwice(expected),
  ...loanPaymentsPlannedToo(expected),
];
