import { payloadTexts } from '#shared/musteri/dosya/events.ts';
import { type EngineSenet, SENET_DURUMLARI, type SenetDegisikligi } from '#shared/musteri/senet/notes.ts';
import type { Db } from '../../db/connection.ts';
import { type HistoryRow, listHistoryOfTable } from '../../db/stores/history.ts';
import { listPromissoryNotes, type PromissoryNoteRow } from '../../db/stores/musteri/promissory-notes.ts';

/** The status and its date as a stored version holds them. */
export function versionStatus({ payloadJson }: HistoryRow) {
  const text = payloadTexts(payloadJson);
  return {
    status: SENET_DURUMLARI.find((known) => known === text('status')) ?? null,
    statusDate: text('statusDate') || null,
  };
}

/** How each note has changed, each change with the date that it has by now. */
export function listPromissoryNoteStatusHistory(
  db: Db,
  ids: readonly string[],
): Map<string, SenetDegisikligi[]> {
  const history = new Map<string, SenetDegisikligi[]>();
  for (const row of listHistoryOfTable(db, 'promissory_notes', ids).sort((a, b) => a.version - b.version)) {
    const { status, statusDate } = versionStatus(row);
    if (!status) continue;
    const changes = history.get(row.recordId) ?? [];
    // A version with the status of the one before corrects the note or the date of that change.
    if (changes.at(-1)?.durum === status) changes.pop();
    const [before, last] = [changes.at(-2), changes.at(-1)];
    // Taken back on its own day, a change has never held.
    const isUndone = before?.durum === status && last?.tarih === statusDate;
    history.set(
      row.recordId,
      isUndone ? changes.slice(0, -1) : [...changes, { durum: status, tarih: statusDate }],
    );
  }
  return history;
}

const toEngineSenet = (
  row: PromissoryNoteRow,
  history: ReadonlyMap<string, SenetDegisikligi[]>,
): EngineSenet => ({
  id: row.id,
  senetNo: row.noteNo,
  yon: row.direction,
  karsiTaraf: row.counterparty,
  duzenlemeTarihi: row.issueDate,
  vade: row.dueDate,
  tutarMinor: row.amountMinor,
  para: row.currency,
  durum: row.status,
  durumTarihi: row.statusDate,
  durumGecmisi: history.get(row.id),
  doubt: row.doubt,
});

/** Every note of the companies with its history: a closed or archived one was open at an earlier date. */
export function loadPortfolio(db: Db, companyIds: readonly string[] | undefined): EngineSenet[] {
  const rows = listPromissoryNotes(db, { companyIds });
  const history = listPromissoryNoteStatusHistory(
    db,
    rows.map(({ id }) => id),
  );
  return rows.map((row) => toEngineSenet(row, history));
}
