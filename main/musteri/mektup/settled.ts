import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import { outdatedBy } from '#shared/money/settled.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { foldText } from '#shared/text/folding.ts';
import { muavinUntil } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { ledgerBatches } from '../../db/schema/index.ts';
import { listLedgerBatches } from '../../db/stores/belge/ledger-batches.ts';
import { type CustomerRow, listCustomers } from '../../db/stores/musteri/customers.ts';
import type { ReconciliationLetterRow } from '../../db/stores/musteri/reconciliation-letters.ts';
import { customersOfCodes } from '../muavin/entries.ts';
import { nextOpeningDay, nextOpeningDoubt } from '../muavin/next-opening.ts';
import { letterBalances } from './balances.ts';

const RENEW = 'Mektubu arşive alıp yeniden hazırlayın.';

export interface OutdatedLetter {
  text: string;
  /** The books have come to what the counterparty answered. */
  isSettled?: boolean;
}

const hasSettled = (
  { replyKind, replyBalanceMinor }: ReconciliationLetterRow,
  today: number | null,
): boolean => replyKind === 'mutabik_degil' && replyBalanceMinor === (today ?? 0);

/** What an answer is still worth once the books say something else. */
function adviceOf(letter: ReconciliationLetterRow, today: number | null): string {
  if (hasSettled(letter, today))
    return 'Karşı tarafın bildirdiği bakiye artık sizin kayıtlarınızda da aynı; fark kapandı.';
  return `${letter.replyKind ? 'Yanıt eski bakiye içindir. ' : ''}${RENEW}`;
}

const NOT_GIVEN = 'belirtilmedi';

/** Until it is answered, a letter must name its reader as his card does. */
function renamed(letter: ReconciliationLetterRow, customer: CustomerRow | undefined): string | null {
  if (!customer || letter.stage === 'yanit_geldi') return null;
  const basisOf = (unvan: string, taxNo: string | null) => ({
    unvan,
    'vergi numarası': taxNo?.trim() || NOT_GIVEN,
  });
  return outdatedBy(
    `${letter.letterNo} mektubu`,
    basisOf(letter.counterpartyName, letter.taxNo),
    basisOf(customer.title, customer.taxNo),
    RENEW,
  );
}

/** Why letters name a balance that the ledger no longer has, or their reader as his card no longer does, by their id. */
export async function outdatedLetters(
  db: Db,
  letters: readonly ReconciliationLetterRow[],
): Promise<ReadonlyMap<string, OutdatedLetter>> {
  const found = new Map<string, OutdatedLetter>();
  for (const ofDay of Map.groupBy(
    letters.filter(({ status }) => status === 'aktif'),
    ({ companyId, accountPrefix, asOfDate, currency }) =>
      `${companyId} ${accountPrefix} ${asOfDate} ${currency}`,
  ).values()) {
    const [first] = ofDay;
    if (!first) continue;
    const { companyId, accountPrefix, asOfDate: asOf, currency } = first;
    const customers = new Map(
      listCustomers(db, { companyIds: [companyId] }).map((customer) => [customer.id, customer]),
    );
    for (const letter of ofDay) {
      const outdated = renamed(letter, customers.get(letter.customerId ?? ''));
      if (outdated) found.set(letter.id, { text: outdated });
    }
    const asked = { companyId, accountPrefix, asOf, currency };
    const choice = await withPauses(muavinUntil(db, asked), setImmediate);
    if (choice.durum !== 'var') {
      for (const letter of ofDay) {
        const outdated = withoutLedger(db, letter);
        if (outdated) found.set(letter.id, { text: outdated });
      }
      continue;
    }
    // What the next ledger opens with may tell of it, too.
    const nextDay = nextOpeningDay(db, { companyId, currency, lastDay: asOf });
    const changedAt = ledgersChangedAt(db, companyId, nextDay ?? asOf);
    const older = ofDay.filter(({ createdAt }) => createdAt <= changedAt);
    if (!older.length) continue;
    const { balances } = await withPauses(letterBalances(db, choice.muavin, asked), setImmediate);
    const openingDoubt = await withPauses(
      nextOpeningDoubt(db, choice.muavin, { companyId, accountPrefix, asOf, apart: true }),
      setImmediate,
    );
    const balanceOf = balanceFinder(balances, customersOfCodes(db, companyId)(asOf));
    for (const letter of older) {
      const { id: letterId, letterNo, balanceMinor } = letter;
      const today = balanceOf(letter);
      if (today === undefined || (today === null && !balanceMinor)) continue;
      const basisOf = (minor: number) => ({ bakiye: formatMoneyMinor(minor, currency) });
      const outdated = outdatedBy(
        `${letterNo} mektubu`,
        basisOf(balanceMinor),
        today === null ? {} : basisOf(today),
        adviceOf(letter, today),
      );
      const doubt = outdated ?? openingDoubt(letter.counterpartyKey);
      if (doubt) found.set(letterId, { text: doubt, isSettled: hasSettled(letter, today) });
    }
  }
  return found;
}

/** Nothing tells of the balance any more once the letter's own ledger was put away. */
const withoutLedger = (db: Db, { letterNo, sourceBatchId, sourceLabel }: ReconciliationLetterRow) =>
  findById({ db }, ledgerBatches, sourceBatchId)?.status === 'arsiv'
    ? `${letterNo} mektubunun bakiyesini gösteren muavin (${sourceLabel}) arşive alındı. Doğru muavini yükleyin.`
    : null;

/** When a ledger that may tell of the day was last loaded, archived or brought back. */
const ledgersChangedAt = (db: Db, companyId: string, asOf: string): string =>
  listLedgerBatches(db, { companyIds: [companyId], kind: 'muavin', includeArchived: true })
    .filter(({ batch }) => (batch.periodStart ?? '') <= asOf)
    .map(({ batch }) => batch.updatedAt)
    .sort()
    .at(-1) ?? '';

/**
 * Under its code, or under the new one that its customer or its name bears since. Of several nothing can be said; null is a
 * counterparty that the ledger no longer has.
 */
function balanceFinder(
  balances: readonly { anahtar: string; unvan: string; bakiyeMinor: number }[],
  customerOf: (key: string) => string | undefined,
) {
  const byKey = new Map(balances.map((balance) => [balance.anahtar, balance]));
  const byCustomer = Map.groupBy(balances, ({ anahtar }) => customerOf(anahtar));
  const byName = Map.groupBy(balances, ({ unvan }) => foldText(unvan));
  return ({
    counterpartyKey,
    counterpartyName,
    customerId,
  }: ReconciliationLetterRow): number | null | undefined => {
    const known = byKey.get(counterpartyKey);
    const owner = customerId && customerOf(counterpartyKey);
    const [name, nameToday] = [counterpartyName, known?.unvan ?? ''].map(foldText);
    // A new chart of accounts may give its code to another firm; one that only changed its name keeps it.
    const isAnothers = owner ? owner !== customerId : name !== nameToday && byName.has(name ?? '');
    if (known && !isAnothers) return known.bakiyeMinor;
    const ofCustomer = (customerId && byCustomer.get(customerId)) || [];
    const others = ofCustomer.length ? ofCustomer : (byName.get(foldText(counterpartyName)) ?? []);
    const [only, another] = others;
    return another ? undefined : (only?.bakiyeMinor ?? null);
  };
}
