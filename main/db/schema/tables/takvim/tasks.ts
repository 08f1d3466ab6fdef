import { index, text } from 'drizzle-orm/sqlite-core';
import type { TaskPriority, TaskStatus } from '#shared/nakit/tasks.ts';
import { idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companies } from '../sirket/companies.ts';
import { users } from '../users/users.ts';

export const tasks = table(
  'tasks',
  {
    id: idColumn(),
    /** Empty for a task that every user sees. */
    companyId: text().references(() => companies.id),
    title: text().notNull(),
    assigneeUserId: text().references(() => users.id),
    dueDate: text(),
    priority: text().$type<TaskPriority>(),
    /** The record that the task is about. */
    linkedTable: text(),
    linkedId: text(),
    completedAt: text(),
    // Where it was raised; empty for a task that was entered by hand.
    sourceScreen: text(),
    /** What raised it on that screen. */
    sourceKey: text(),
    sourceRoute: text(),
    responsibleRole: text(),
    ...recordColumns<TaskStatus>('acik'),
  },
  (t) => [
    index('tasks_company_idx').on(t.companyId, t.status, t.dueDate),
    index('tasks_status_idx').on(t.status, t.dueDate),
    index('tasks_source_idx').on(t.sourceScreen, t.sourceKey),
  ],
);
