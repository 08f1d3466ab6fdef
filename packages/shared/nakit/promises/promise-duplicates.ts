/*
 * Looks for money that may stand in the plan twice: a promise beside the collection or cheque that
 * it is about, and a cheque or note beside the planned item it settles. Records are paired by
 * company, currency, exact amount and party, first one to one and then as several cheques given
 * together that add up to the amount. The finds are only turned into warnings; no record is
 * changed or left out of the plan here.
 */
import { isPastDue } from '../../banka/kredi/product.ts';
import type { Issue } from '../../money/issue.ts';
import { sumMinor } from '../../money/minor.ts';
import { sameParty } from '../../text/party-key.ts';
import { givenOn, isOpenCheque } from '../records/cheques.ts';
import type { EngineCashflowItem, EngineCheque } from '../records/engine-records.ts';
import { isOpenCashflowItem } from '../records/statuses.ts';
import { isPromiseItem, PROMISE_ISSUES } from './promise-pool.ts';

/**
 * One pair of a promise and a record that may be the same receivable; a promise with several
 * candidates has several of these.
 */
export interface PossibleDuplicate {
  promiseId: string;
  poolKind: 'kalem' | 'cek';
  poolId: string;
  poolLabel: string;
}

/**
 * Amounts must agree to the last minor unit, so 1500.00 and 1500.01 never meet. Currency is part
 * of the key, or equal numbers of lira and dollars would match.
 */
const amountKey = (record: { companyId: string; currency: string; amountMinor: bigint }) =>
  `${record.companyId}:${record.currency}:${record.amountMinor}`;

/** One debt is often paid with several cheques, which are given together. */
const givenFor = (amountMinor: bigint, cheques: readonly EngineCheque[]): readonly EngineCheque[] =>
  [...Map.groupBy(cheques, givenOn).values()].find(
    (given) => sumMinor(given.map((cheque) => cheque.amountMinor)) === amountMinor,
  ) ?? [];

/** The expected collections and received cheques that may be the very receivable of a promise linked to none. */
export function findPossibleDuplicates(
  merged: readonly EngineCashflowItem[],
  cheques: readonly EngineCheque[],
): PossibleDuplicate[] {
  // Grouped by key beforehand, so each promise looks up its candidates instead of going through
  // all records.
  const receivables = Map.groupBy(
    [
      ...merged
        .filter((item) => !isPromiseItem(item) && item.kind === 'tahsilat' && isOpenCashflowItem(item))
        .map((record) => ({ record, poolKind: 'kalem' as const, poolLabel: record.title })),
      ...cheques
        .filter((cheque) => cheque.direction === 'alinan' && isOpenCheque(cheque))
        .map((record) => ({ record, poolKind: 'cek' as const, poolLabel: `Çek ${record.chequeNo}` })),
    ],
    ({ record }) => amountKey(record),
  );
  const received = cheques.filter((cheque) => cheque.direction === 'alinan' && isOpenCheque(cheque));
  return merged.flatMap((promise) => {
    const promiseId = promise.linkedId;
    // A promise already linked to an item isn't a second receivable, and one without a linkedId
    // couldn't be named in the result.
    if (!isPromiseItem(promise) || promise.promiseLinkedItemId || !promiseId) return [];
    // comparedAs goes before the counterparty where the promise has it.
    const isOwn = ({ counterparty }: { counterparty: string | null }) =>
      sameParty(counterparty, promise.comparedAs ?? promise.counterparty);
    const same = (receivables.get(amountKey(promise)) ?? []).filter(({ record }) => isOwn(record));
    // A single record of the full amount settles the question; sets of cheques are tried only when
    // there is none.
    if (same.length) return same.map(({ record, ...found }) => ({ promiseId, poolId: record.id, ...found }));
    const own = received.filter(
      (cheque) =>
        cheque.companyId === promise.companyId && cheque.currency === promise.currency && isOwn(cheque),
    );
    // Cheques of 600 and 400 with the same givenOn match a promise of 1000. The whole group has to
    // add up: a third cheque of 50 in it makes 1050, and nothing is found.
    return givenFor(promise.amountMinor, own).map(({ id, chequeNo }) => ({
      promiseId,
      poolKind: 'cek' as const,
      poolId: id,
      poolLabel: `Çek ${chequeNo}`,
    }));
  });
}

/**
 * Ties a cheque's direction to the kind of item it would settle, and to the code and words of the
 * warning.
 */
const BESIDE_ITEM = {
  alinan: { kind: 'tahsilat', code: 'tahsilat_cek_olasi_cift', item: 'beklenen tahsilat', of: 'alacak' },
  yazilan: { kind: 'odeme', code: 'odeme_cek_olasi_cift', item: 'planlanan ödeme', of: 'borç' },
} as const;

/** The items off which a promise took its amount, as they were before: a cheque may have been given for all of it. */
function wholePromised(items: readonly EngineCashflowItem[]): EngineCashflowItem[] {
  const promises = items.filter((item) => isPromiseItem(item) && item.promiseLinkedItemId);
  return promises.map((promise) => {
    // An item of 1000 with 400 promised is held as 600 and 400; adding them gives back the 1000
    // that a cheque may cover. If the item isn't found, the promise's own amount stands.
    const rest = items.find(({ id }) => id === promise.promiseLinkedItemId);
    return {
      ...promise,
      title: rest?.title ?? promise.title,
      counterparty: promise.comparedAs ?? promise.counterparty,
      amountMinor: promise.amountMinor + (rest?.amountMinor ?? 0n),
    };
  });
}

/** Cheques and notes that were taken for a collection, or given for a payment, which is still planned beside them. */
export function chequeDuplicates(
  items: readonly EngineCashflowItem[],
  cheques: readonly EngineCheque[],
  asOf: string,
): { cheques: readonly EngineCheque[]; issue: Issue }[] {
  // A cheque that an item already points to is known to be the same money, so neither of the two
  // is looked at.
  const linked = new Set(items.flatMap((item) => (item.linkedTable === 'cheques' ? item.linkedId : [])));
  // A late payment is still made, a late collection isn't counted on.
  const isPlanned = (kind: EngineCashflowItem['kind'], dueDate: string) =>
    kind === 'odeme' || !isPastDue(dueDate, asOf);
  // Promises go in only through wholePromised, so those linked to no item are absent here;
  // findPossibleDuplicates deals with them. The reduced item stays in beside the restored one, as
  // a cheque may cover just the rest.
  const expected = [...items.filter((item) => !isPromiseItem(item)), ...wholePromised(items)].filter(
    (item) =>
      item.linkedTable !== 'cheques' && isOpenCashflowItem(item) && isPlanned(item.kind, item.dueDate),
  );
  const open = cheques.filter(
    (cheque) =>
      isOpenCheque(cheque) &&
      isPlanned(BESIDE_ITEM[cheque.direction].kind, cheque.dueDate) &&
      !linked.has(cheque.id),
  );
  const ofAmount = Map.groupBy(expected, (item) => `${item.kind}:${amountKey(item)}`);
  // First pass: one cheque against the items of its own amount and party. It may match several,
  // and all of them go into one find.
  const found = open.flatMap((cheque) => {
    const { kind } = BESIDE_ITEM[cheque.direction];
    const same = (ofAmount.get(`${kind}:${amountKey(cheque)}`) ?? []).filter(({ counterparty }) =>
      sameParty(counterparty, cheque.counterparty),
    );
    return same.length ? [{ given: [cheque], same }] : [];
  });
  // Holds the very objects of the first pass, not their ids, so the loop below must go over the
  // same expected array. What is already paired can't be used again in a sum of cheques.
  const named = new Set(found.flatMap(({ given, same }) => [...given, ...same]));
  const others = Map.groupBy(
    open.filter((cheque) => !named.has(cheque)),
    ({ companyId, currency, direction }) => `${BESIDE_ITEM[direction].kind}:${companyId}:${currency}`,
  );
  // Second pass: items still unpaired are tried against groups of the remaining cheques of the
  // same kind, company, currency and party.
  for (const item of expected) {
    if (named.has(item)) continue;
    const own = (others.get(`${item.kind}:${item.companyId}:${item.currency}`) ?? []).filter(
      ({ counterparty }) => sameParty(counterparty, item.counterparty),
    );
    const given = [...givenFor(item.amountMinor, own)];
    if (given.length) found.push({ given, same: [item] });
  }
  // Each find becomes one warning, filed under its first cheque. The cheques of a find share a
  // direction, so the first one's wording fits them all.
  return found.flatMap(({ given, same }) => {
    const [first] = given;
    if (!first) return [];
    const { kind, code, item, of } = BESIDE_ITEM[first.direction];
    const papers = given.map(({ isNote, chequeNo }) => `${isNote ? 'senet' : 'çek'} ${chequeNo}`).join(', ');
    const paper = `${first.direction === 'alinan' ? 'Alınan' : 'Verilen'} ${papers}`;
    const titles = same.map(({ title }) => title).join(', ');
    const money = kind === 'tahsilat' ? 'tahsilat' : 'ödeme';
    const message = `${paper} ile aynı tutarlı ${item} (${titles}) aynı ${of} olabilir; ikisi de plana girdiği için ${money} iki kez sayılıyor olabilir. Öyleyse ${money} kalemini iptal edin.`;
    return { cheques: given, issue: { code, severity: 'uyari' as const, subjectId: first.id, message } };
  });
}

export const chequeDuplicateIssues = (...records: Parameters<typeof chequeDuplicates>): Issue[] =>
  chequeDuplicates(...records).map(({ issue }) => issue);

/**
 * Grouped by promise, so that one with three candidates gives a single warning that lists all
 * three labels.
 */
export const duplicateIssues = (
  duplicates: readonly PossibleDuplicate[],
  counterpartyOf: (promiseId: string) => string,
): Issue[] =>
  [...Map.groupBy(duplicates, ({ promiseId }) => promiseId)].map(([promiseId, finds]) => ({
    code: `${PROMISE_ISSUES}olasi_cift`,
    severity: 'uyari',
    subjectId: promiseId,
    message: `${counterpartyOf(promiseId)} için girilen tahsilat sözü ile aynı tutarlı ${finds.map(({ poolLabel }) => poolLabel).join(', ')} aynı alacak olabilir; ikisi de plana girdiği için tahsilat iki kez sayılıyor olabilir. Aynı alacaksa sözü beklenen tahsilat kalemine bağlayın ya da birini kapatın.`,
  }));
