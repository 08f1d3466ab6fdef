/*
 * Turns the account balances and tasks among the former finance entries into records of this
 * program. Both importers parse the row's JSON payload, resolve its company through the run and
 * save under an id derived from the entry's own, so a repeated import meets the same record. A
 * company that isn't mapped refuses the row.
 */
import { z } from 'zod';
import { isoDateSchema } from '#shared/contracts/fields.ts';
import { accountBalances, tasks } from '../../db/schema/index.ts';
import { bankIdOf, entry, lira, userIdOf } from './fields.ts';
import type { LegacyImporter } from './importer.ts';
import { idOfLegacyRecord, saveLegacyRecord } from './legacy-record.ts';

const balanceEntry = entry(z.object({ balance: lira, blocked: lira }));

export const legacyBalances: LegacyImporter = {
  table: 'finance_entries',
  kind: 'account',
  label: 'Hesap bakiyesi',
  importRow(row, run) {
    const { id, company, bankId, currency, date, data } = balanceEntry.parse(row.payload);
    // An entry without a bank is saved with null, but a bank missing from run.bankIds refuses it,
    // so the banks have to be taken over first.
    const balance = {
      bankId: bankId ? bankIdOf(run, bankId) : null,
      companyId: run.companyIdOf(company),
      balanceDate: date,
      currency,
      totalMinor: data.balance,
      blockedMinor: data.blocked,
    };
    return saveLegacyRecord(accountBalances, idOfLegacyRecord('account_balances', id), balance, run);
  },
};

const taskEntry = entry(z.object({ owner: z.string(), due: isoDateSchema, done: z.boolean() }));

export const legacyTasks: LegacyImporter = {
  table: 'finance_entries',
  kind: 'task',
  label: 'Görev',
  importRow(row, run) {
    const { id, company, title, data } = taskEntry.parse(row.payload);
    // An owner who isn't found leaves the task unassigned. No completion time is read, so a done
    // task gets the run's own time.
    const task = {
      companyId: run.companyIdOf(company),
      title,
      assigneeUserId: userIdOf(run, data.owner),
      dueDate: data.due,
      status: data.done ? ('tamamlandi' as const) : ('acik' as const),
      completedAt: data.done ? run.repo.now : null,
    };
    return saveLegacyRecord(tasks, idOfLegacyRecord('tasks', id), task, run);
  },
};
