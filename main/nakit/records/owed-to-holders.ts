import { localDateIso } from '#shared/dates/iso-date.ts';
import { findRate, type RateTableRow } from '#shared/kur/rate-lookup.ts';
import type { MovedRecords } from '#shared/nakit/daily/moved-money.ts';
import { isWorth } from '#shared/nakit/daily/paid-in-lira.ts';
import { MOST_RECOURSE_COSTS } from '#shared/nakit/ekstre/limits.ts';
import { NAMES_PAPER } from '#shared/nakit/records/cheques.ts';
import type { EngineCheque } from '#shared/nakit/records/engine-records.ts';
import { paperTable } from '#shared/nakit/records/sources.ts';
import { foldText, serialKey } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { listHistoryOfTable } from '../../db/stores/history.ts';
import { paidOutSince } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { CashflowItemRow } from '../../db/stores/nakit/cashflow-items.ts';

interface Passed {
  /** The day on which it came back; empty while it is still there. */
  returned: string;
  /** A bank had paid for it before its day. */
  toBank: boolean;
}

type TakenBack = NonNullable<EngineCheque['takenBack']>;

/** The papers that were passed on, and those whose money the bank took back, by their ids. */
function passedOn(db: Db, papers: readonly EngineCheque[]) {
  const passed = new Map<string, Passed>();
  const takenBack = new Map<string, TakenBack>();
  const cameOn = new Map<string, string>();
  for (const [table, own] of Map.groupBy(papers, paperTable)) {
    const ids = own.map(({ id }) => id);
    for (const { recordId, payloadJson, changedAt } of listHistoryOfTable(db, table, ids)) {
      const { status, settledOn, statusDate, dueDate } = JSON.parse(payloadJson);
      const before = passed.get(recordId);
      const day = settledOn ?? statusDate;
      const toBank = status === 'tahsil_edildi' && day < dueDate;
      const came = cameOn.get(recordId);
      cameOn.delete(recordId);
      if (status === 'tahsil_edildi' && day && !toBank) cameOn.set(recordId, day);
      if (came && day && (status === 'karsiliksiz' || status === 'protesto'))
        takenBack.set(recordId, { cameOn: came, on: day });
      // Whoever puts it back corrects what was noted.
      if (status === 'portfoy' || status === 'portfoyde') takenBack.delete(recordId);
      if (status === 'ciro_edildi' || toBank) passed.set(recordId, { returned: '', toBank });
      else if (status === 'karsiliksiz' || status === 'protesto') {
        if (before?.returned === '') before.returned = localDateIso(new Date(changedAt));
      } else if (status !== 'arsiv' && !(status === 'tahsil_edildi' && before?.returned))
        passed.delete(recordId);
    }
  }
  return { passed, takenBack };
}

/** Many note it days after the bank took its money: a statement tells the day. */
function withTakenBack(
  db: Db,
  papers: readonly EngineCheque[],
  takenBack: ReadonlyMap<string, TakenBack>,
): EngineCheque[] {
  const [first] = [...takenBack.values()].map(({ cameOn }) => cameOn).sort();
  if (!first) return [...papers];
  const companyIds = papers.flatMap(({ id, companyId }) => (takenBack.has(id) ? companyId : []));
  const sent = new Set(paidOutSince(db, [...new Set(companyIds)], first));
  return papers.map((paper) => {
    const noted = takenBack.get(paper.id);
    if (!noted) return paper;
    const movement = [...sent].find(
      ({ companyId, currency, txDate, amountMinor }) =>
        companyId === paper.companyId &&
        currency === paper.currency &&
        txDate >= noted.cameOn &&
        txDate <= noted.on &&
        BigInt(-amountMinor) === paper.amountMinor,
    );
    if (movement) sent.delete(movement);
    return movement
      ? { ...paper, takenBack: { ...noted, on: movement.txDate, fromAccountId: movement.bankAccountId } }
      : { ...paper, takenBack: noted };
  });
}

interface Payment {
  companyId: string;
  currency: string;
  amountMinor: number;
  date: string;
  text: string;
  /** Whether it may be for a cheque that fell due, and came back, on these days. */
  isAfter: (dueDate: string, returned: string) => boolean;
}

/** Lira are for a paper in another currency when their text speaks of it. */
const speaksOf = (text: string, { chequeNo, currency }: EngineCheque) => {
  const folded = foldText(text);
  return NAMES_PAPER.test(folded) || [chequeNo, currency].some((word) => hasWord(folded, word));
};
/** Whoever asks for a paper that wasn't honoured asks for interest and costs too (TTK md. 725, 810). */
const paysWithCosts = ({ amountMinor, currency, text }: Payment, paper: EngineCheque) => {
  const folded = foldText(text);
  const most = Number(paper.amountMinor) * (1 + MOST_RECOURSE_COSTS.value);
  return (
    currency === paper.currency &&
    amountMinor > paper.amountMinor &&
    amountMinor <= most &&
    (hasWord(folded, paper.chequeNo) || /\b(karsiliksiz|rucu|protesto)/.test(folded))
  );
};
/** A bank leaves the zeros before a cheque's number out. */
const hasWord = (folded: string, word: string) =>
  folded.split(' ').some((one) => serialKey(one) === serialKey(foldText(word)));

/**
 * Marks the received cheques and notes that were passed on and not honoured: the company owes their amounts to the
 * holders. A payment of the same amount, with the holder's costs, or of its worth in lira, that was entered since, or that
 * left a bank account, takes the place of one.
 * A bank that had discounted one takes its money back by itself, so a balance may know of it already.
 */
export function withHolders(
  db: Db,
  papers: readonly EngineCheque[],
  items: readonly CashflowItemRow[],
  ratesOn: (day: string) => readonly RateTableRow[],
  { from, movedByBank }: Pick<MovedRecords, 'from' | 'movedByBank'>,
): EngineCheque[] {
  const isCollected = ({ status, settledOn }: EngineCheque) =>
    status === 'tahsil_edildi' && (settledOn ?? '') >= from;
  const isGivenBack = ({ status, settledOn }: EngineCheque) => status === 'iade' && (settledOn ?? '') >= from;
  const { passed, takenBack } = passedOn(
    db,
    papers.filter(
      (paper) =>
        paper.direction === 'alinan' &&
        (paper.status === 'karsiliksiz' || isCollected(paper) || isGivenBack(paper)),
    ),
  );
  const known = withTakenBack(db, papers, new Map([...takenBack].filter(([, { on }]) => on >= from)));
  const owed = known.filter(({ id }) => passed.get(id)?.returned);
  const [first] = owed.map(({ dueDate }) => dueDate).sort();
  if (!first) return known;
  const payments = new Set<Payment>([
    ...items
      .filter(({ kind }) => kind === 'odeme')
      .map((item) => ({
        ...item,
        date: item.settledOn ?? localDateIso(new Date(item.createdAt)),
        text: `${item.title} ${item.note ?? ''}`,
        isAfter: (_: string, day: string) => localDateIso(new Date(item.createdAt)) >= day,
      })),
    ...paidOutSince(db, [...new Set(owed.map(({ companyId }) => companyId))], first).map((line) => ({
      ...line,
      amountMinor: -line.amountMinor,
      date: line.txDate,
      text: `${line.description} ${line.counterparty ?? ''}`,
      isAfter: (dueDate: string) => line.txDate >= dueDate,
    })),
  ]);
  const pays = ({ currency, amountMinor, date, text }: Payment, paper: EngineCheque): boolean => {
    if (currency === paper.currency) return BigInt(amountMinor) === paper.amountMinor;
    if (currency !== 'TRY' || !speaksOf(text, paper)) return false;
    const rate = findRate(ratesOn(date), paper.currency, date)?.rate;
    return Boolean(rate && isWorth(amountMinor, paper.amountMinor, rate));
  };
  const settled = new Set<string>();
  for (const isPaidBy of [pays, paysWithCosts])
    for (const paper of owed) {
      const day = passed.get(paper.id)?.returned ?? '';
      const payment =
        !settled.has(paper.id) &&
        [...payments].find(
          (one) =>
            one.companyId === paper.companyId && one.isAfter(paper.dueDate, day) && isPaidBy(one, paper),
        );
      if (!payment) continue;
      payments.delete(payment);
      settled.add(paper.id);
    }
  return known.map((paper) => {
    const { returned, toBank } = passed.get(paper.id) ?? {};
    if (!returned || settled.has(paper.id)) return paper;
    // Its drawer paid the holder after all, unless the money came to the company's own account.
    if (isCollected(paper) && (toBank || !movedByBank.has(paper.id)))
      return toBank ? paper : { ...paper, collectedByHolder: true };
    return { ...paper, ...(toBank ? { owedToBank: true } : { owedToHolder: true }) };
  });
}
