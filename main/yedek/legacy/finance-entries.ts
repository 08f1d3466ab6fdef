import { z } from 'zod';
import { currencySchema, isoDateSchema } from '#shared/contracts/fields.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { bigIntToMinor, toMinor } from '#shared/money/minor.ts';

import { accountBalances, tasks } from '../../db/schema/index.ts';
import { getUserByUsername } from '../../db/stores/users/users.ts';
import { normalizeUsername } from '../../security/sign-in.ts';
import type { LegacyImporter } from './importer.ts';
import { jsonText } from './json-text.ts';
import { idOfLegacyRecord, saveLegacyRecord } from './legacy-record.ts';

/** The former program kept lira with fractions of a kuruş. */
const lira = z.number().transform((amount) => bigIntToMinor(toMinor(amount)));

const entry = <Data extends z.ZodType>(data: Data) =>
  jsonText.pipe(
    z.object({
      id: z.string().min(1),
      company: z.string(),
      bankId: z.string(),
      currency: currencySchema,
      date: isoDateSchema,
      title: z.string(),
      data,
    }),
  );

const balanceEntry = entry(z.object({ balance: lira, blocked: lira }));

export const legacyBalances: LegacyImporter = {
  table: 'finance_entries',
  kind: 'account',
  label: 'Hesap bakiyesi',
  importRow(row, run) {
    const { id, company, bankId: legacyBank, currency, date, data } = balanceEntry.parse(row.payload);
    const bankId = legacyBank ? run.bankIds.get(legacyBank) : null;
    if (bankId === undefined)
      throw new ZvError('DOGRULAMA', 'Bakiyenin bankası yedekte bulunmadığı için aktarılamadı.');
    const balance = {
      companyId: run.companyIdOf(company),
      bankId,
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
    const { db, now } = run.repo;
    const task = {
      companyId: run.companyIdOf(company),
      title,
      assigneeUserId: getUserByUsername(db, normalizeUsername(data.owner))?.id ?? null,
      dueDate: data.due,
      status: data.done ? ('tamamlandi' as const) : ('acik' as const),
      completedAt: data.done ? now : null,
    };
    return saveLegacyRecord(tasks, idOfLegacyRecord('tasks', id), task, run);
  },
};
