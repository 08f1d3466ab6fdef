import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import { outdatedBy } from '#shared/money/settled.ts';
import { cariBakiyeleri } from '#shared/musteri/mektup/balances.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { muavinSec } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import type { ReconciliationLetterRow } from '../../db/stores/musteri/reconciliation-letters.ts';
import { engineEntries } from '../muavin/entries.ts';

/** Why letters that wait for their answer name a balance that the ledger no longer has, by their id. */
export async function outdatedLetters(
  db: Db,
  letters: readonly ReconciliationLetterRow[],
): Promise<ReadonlyMap<string, string>> {
  const found = new Map<string, string>();
  const waiting = letters.filter(({ status, stage }) => status === 'aktif' && stage !== 'yanit_geldi');
  for (const ofDay of Map.groupBy(
    waiting,
    ({ periodId, accountPrefix, asOfDate }) => `${periodId} ${accountPrefix} ${asOfDate}`,
  ).values()) {
    const [first] = ofDay;
    const choice = first && muavinSec(db, first);
    if (!first || choice?.durum !== 'var') continue;
    const { id } = choice.muavin.detail.batch;
    const older = ofDay.filter(({ sourceBatchId }) => sourceBatchId !== id);
    if (!older.length) continue;
    const entries = await withPauses(engineEntries(db, id, first.accountPrefix), setImmediate);
    const balances = await withPauses(cariBakiyeleri(entries, first.asOfDate), setImmediate);
    const today = new Map(balances.map(({ anahtar, bakiyeMinor }) => [anahtar, bakiyeMinor]));
    for (const { id: letterId, letterNo, counterpartyKey, balanceMinor, currency } of older) {
      const basisOf = (minor: number) => ({ bakiye: formatMoneyMinor(minor, currency) });
      const outdated = outdatedBy(
        `${letterNo} mektubu`,
        basisOf(balanceMinor),
        basisOf(today.get(counterpartyKey) ?? 0),
        'Mektubu arşive alıp yeniden hazırlayın.',
      );
      if (outdated) found.set(letterId, outdated);
    }
  }
  return found;
}
