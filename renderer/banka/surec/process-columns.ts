/*
 * Defines the columns of the bank process table and the test for a process still awaiting its
 * outcome. The late mark below and the totals on the list page both use that test, so a change to
 * it moves both.
 */
import { columnsOf, hasPassed } from '#kit/table/columns-of.tsx';
import { labelOf, PROCESS_OUTCOME_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import type { BankProcess } from '#shared/contracts/banka/processes.ts';

/**
 * Both conditions count: an archived process whose outcome was left at 'bekliyor' is not pending.
 */
export const isPending = (row: BankProcess): boolean => row.status === 'aktif' && row.outcome === 'bekliyor';

const column = columnsOf<BankProcess>((row) => row.currency);

export const PROCESS_COLUMNS = [
  column.text('Konu', (row) => row.subject),
  column.text('Sonuç', (row) => labelOf(PROCESS_OUTCOME_LABELS, row.outcome), { givesWay: false }),
  column.money('Talep edilen limit', (row) => row.requestedLimitMinor),
  column.text('Aşama', (row) => row.stage),
  column.text('Sorumlu', (row) => row.ownerName),
  column.text('Sonraki iş', (row) => row.nextAction),
  column.date('Sonraki iş tarihi', (row) => row.nextActionDate, {
    // A past date is marked only while the process is pending; once an outcome is set, the old
    // date is plain history.
    late: (row) => isPending(row) && hasPassed(row.nextActionDate),
  }),
  column.count('Not sayısı', (row) => row.noteCount, { givesWay: true }),
  column.currency(),
];
