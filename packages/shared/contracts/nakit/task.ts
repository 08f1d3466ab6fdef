/*
 * Describes a task as it is returned to callers, on top of the shared record fields.
 */
import { z } from 'zod';
import { TASK_PRIORITIES, TASK_STATUSES } from '../../nakit/tasks.ts';
import { recordMetaSchema } from '../fields.ts';

/**
 * The link's table, id and label are nullable one by one; the schema doesn't force them to be set
 * together. `overdue` is sent ready-made, so a reader needn't compare dates.
 */
export const taskSchema = recordMetaSchema.extend({
  id: z.string(),
  /** Null for a task that every user sees. */
  companyId: z.string().nullable(),
  title: z.string(),
  assigneeUserId: z.string().nullable(),
  assigneeName: z.string().nullable(),
  dueDate: z.string().nullable(),
  priority: z.enum(TASK_PRIORITIES),
  linkedTable: z.string().nullable(),
  linkedId: z.string().nullable(),
  linkedLabel: z.string().nullable(),
  status: z.enum(TASK_STATUSES),
  completedAt: z.string().nullable(),
  overdue: z.boolean(),
  note: z.string().nullable(),
  sourceScreen: z.string().nullable(),
  sourceKey: z.string().nullable(),
  sourceRoute: z.string().nullable(),
  responsibleRole: z.string().nullable(),
});

export type Task = z.output<typeof taskSchema>;
