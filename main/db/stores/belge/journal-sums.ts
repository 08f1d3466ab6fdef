import type { Db } from '../../connection.ts';
import { yevmiyeMuavinAnaToplamlari, yevmiyeSatirToplami } from './derived-ledgers.ts';
import { journalFigures } from './journal-totals.ts';

export interface JournalIds {
  importId: string;
  /** Of the derived ledger. */
  batchId: string;
}

/** All that is ever summed over the lines of a journal and its ledger. With half a million lines it takes seconds. */
export const sumJournal = (db: Db, { importId, batchId }: JournalIds) => ({
  figures: journalFigures(db, importId),
  ledger: { batchId, toplam: yevmiyeSatirToplami(db, importId) },
  ledgerMains: yevmiyeMuavinAnaToplamlari(db, batchId, importId),
});

export type JournalSums = ReturnType<typeof sumJournal>;
