/*
 * Declares the contracts for creating a task, editing it and changing its status. Create and
 * update share their fields, and the common settings make each procedure return the full task,
 * whose version the next write needs.
 */
import { z } from 'zod';
import { LONGEST_TASK_NOTE, LONGEST_TASK_TITLE, TASK_PRIORITIES, TASK_STATUSES } from '../../nakit/tasks.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, optionalText, orNone, reasonSchema, requiredDate, versionSchema } from '../fields.ts';
import { taskSchema } from './task.ts';

/**
 * The title is trimmed before its length is checked, so " ab " counts as 2 characters and fails
 * the minimum of 3.
 */
const taskFields = z.object({
  companyId: orNone(idSchema),
  title: z
    .string()
    .trim()
    .min(3, 'Görev başlığı en az 3 karakter olmalıdır.')
    .max(LONGEST_TASK_TITLE, `Görev başlığı en fazla ${LONGEST_TASK_TITLE} karakter olabilir.`),
  assigneeUserId: optionalText(64),
  dueDate: requiredDate('Görevin vadesini seçin.'),
  priority: z.enum(TASK_PRIORITIES).default('normal'),
  linkedTable: optionalText(64),
  linkedId: orNone(idSchema),
  note: optionalText(LONGEST_TASK_NOTE),
});

/**
 * Holds the output too, so a contract that spreads it returns a task without saying so itself.
 */
const write = {
  output: taskSchema,
  module: 'nakit',
  audit: true,
  periodExempt: 'Görev, not ya da takip kaydıdır; muhasebe tutarını değiştirmez.',
} as const;

export const tasksCreate = defineProcedure({
  name: 'tasks.create',
  description: 'Görev ekler. Bir kayda bağlanan görev o kaydın şirketine ait olur.',
  input: taskFields,
  permission: 'create',
  ...write,
});

/**
 * Takes the whole set of fields, not a patch. The default also applies here: an update without
 * `priority` arrives as `normal`, so send the current priority to keep it.
 */
export const tasksUpdate = defineProcedure({
  name: 'tasks.update',
  description: 'Görevin başlığını, sorumlusunu, vadesini ve bağlı kaydını düzeltir.',
  input: taskFields.extend({ id: idSchema, version: versionSchema }),
  permission: 'edit',
  ...write,
});

export const tasksSetStatus = defineProcedure({
  name: 'tasks.setStatus',
  description: 'Görevi tamamlar, iptal eder ya da yeniden açar.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    status: z.enum(TASK_STATUSES),
    reason: orNone(reasonSchema),
  }),
  permission: 'edit',
  ...write,
});

export const taskContracts = [tasksCreate, tasksUpdate, tasksSetStatus] as const;
