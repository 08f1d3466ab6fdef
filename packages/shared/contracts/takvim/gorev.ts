/*
 * Links the steps that screens propose to the task list. A step is identified by its source and
 * its key within that source: gorevDonustur turns it into a task, gorevKaynakDurumu tells a screen
 * which of its steps already have one, and gorevListe shows tasks together with audit-risk
 * actions.
 */
import { z } from 'zod';
import { GOREV_KAYNAKLARI, TASK_LIST_STATES, TASK_PRIORITIES, TASK_STATUSES } from '../../nakit/tasks.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalDate, optionalText, orNone, recordMetaSchema } from '../fields.ts';
import { taskSchema } from '../nakit/task.ts';

/**
 * Upper limit of ufukGun, whose lowest value 0 means today.
 */
const LONGEST_DELAY_IN_DAYS = 365;

/**
 * Can be repeated for the same step: an open task is handed back with durum 'zaten-var' instead of
 * a second one being opened, so callers must not take every answer for a new task. With ufukGun 30
 * and a date in vade, the date counts. Texts are trimmed before they are measured, so " ab " has 2
 * characters and is refused as a title. auditFields leaves out the source key, the link and the
 * note.
 */
export const gorevDonustur = defineProcedure({
  name: 'gorev.donustur',
  description:
    'Bir ekranın önerdiği adımı kaynak bağlantısı, vade ve sorumlu rolüyle göreve dönüştürür. Aynı adımın açık görevi varsa yenisini açmaz, onu verir.',
  input: z.object({
    companyId: idSchema,
    kaynak: z.enum(GOREV_KAYNAKLARI),
    /** The step within its source. */
    kaynakAnahtari: z
      .string()
      .trim()
      .min(3, 'Kaynak anahtarı en az 3 karakter olmalıdır.')
      .max(200, 'Kaynak anahtarı en fazla 200 karakter olabilir.'),
    baslik: z
      .string()
      .trim()
      .min(3, 'Görev başlığı en az 3 karakter olmalıdır.')
      .max(1000, 'Görev başlığı en fazla 1000 karakter olabilir.'),
    /** Days from today; a date in `vade` goes before it. */
    ufukGun: orNone(z.int().min(0).max(LONGEST_DELAY_IN_DAYS)),
    vade: optionalDate,
    sorumluRol: optionalText(80, 'Sorumlu rol en fazla 80 karakter olabilir.'),
    oncelik: orNone(z.enum(TASK_PRIORITIES)),
    kaynakBaglantisi: z.string().trim().max(500).startsWith('/', 'Kaynak bağlantısı "/" ile başlamalıdır.'),
    not: optionalText(1000),
  }),
  output: z.object({ durum: z.enum(['olusturuldu', 'zaten-var']), task: taskSchema }),
  permission: 'create',
  module: 'nakit',
  audit: true,
  periodExempt: 'Görev, not ya da takip kaydıdır; muhasebe tutarını değiştirmez.',
  auditFields: ['companyId', 'kaynak', 'baslik', 'ufukGun', 'vade', 'sorumluRol', 'oncelik'],
});

/** A task, or an action of the audit-risk plan. */
export const taskEntrySchema = z.object({
  key: z.string(),
  tur: z.enum(['gorev', 'denetim']),
  id: z.string(),
  companyId: nullableText,
  companyName: nullableText,
  title: z.string(),
  dueDate: nullableText,
  overdue: z.boolean(),
  open: z.boolean(),
  status: z.string(),
  statusLabel: z.string(),
  assigneeName: nullableText,
  priority: z.enum(TASK_PRIORITIES).nullable(),
  responsibleRole: nullableText,
  source: z.object({ screen: z.string(), label: z.string(), route: nullableText }).nullable(),
  detail: nullableText,
  task: taskSchema.nullable(),
  action: recordMetaSchema
    .extend({
      id: z.string(),
      runId: nullableText,
      findingCode: z.string(),
      findingTitle: z.string(),
      assigneeUserId: nullableText,
      closedAt: nullableText,
      note: nullableText,
    })
    .nullable(),
});
/**
 * tur is not tied to task and action by the type: both can be null whatever it says, so test the
 * one you need.
 */
export type TaskEntry = z.output<typeof taskEntrySchema>;

/**
 * tur is a free string, so an unknown value is no error, whereas an unknown durum is refused.
 * Without durum the list is limited to 'acik'.
 */
export const gorevListe = defineProcedure({
  name: 'gorev.liste',
  description:
    'Görevleri ve denetim riski aksiyonlarını tek listede, açık ve vadesi yakın olanlar önde verir.',
  input: z.object({
    companyId: idSchema.optional(),
    /** "gorev" or "denetim"; anything else lists both. */
    tur: z.string().max(20).optional(),
    durum: z.enum(TASK_LIST_STATES).default('acik'),
  }),
  output: z.object({
    items: z.array(taskEntrySchema),
    counts: z.object({ gorev: z.int(), denetim: z.int(), gecikmis: z.int() }),
    denetimDahil: z.boolean(),
    note: nullableText,
  }),
  permission: 'read',
  module: 'nakit',
});

/**
 * anahtar repeats the key that was asked for, which lets a screen match the answer to its steps.
 */
const stepStateSchema = z.object({
  anahtar: z.string(),
  taskId: z.string(),
  status: z.enum(TASK_STATUSES),
  dueDate: nullableText,
});
export type StepTaskState = z.output<typeof stepStateSchema>;

/**
 * Asks for many steps in one call, up to 2000; an empty list is valid. Each key may have 200
 * characters, the same limit as kaynakAnahtari, so a key that could be saved can also be looked
 * up.
 */
export const gorevKaynakDurumu = defineProcedure({
  name: 'gorev.kaynakDurumu',
  description: 'Bir ekranın adımlarından hangilerinin görevi olduğunu söyler; iptal edilen görev sayılmaz.',
  input: z.object({
    companyId: idSchema,
    kaynak: z.enum(GOREV_KAYNAKLARI),
    anahtarlar: z.array(z.string().trim().max(200)).max(2000),
  }),
  output: z.object({ items: z.array(stepStateSchema) }),
  permission: 'read',
});

export const gorevContracts = [gorevListe, gorevDonustur, gorevKaynakDurumu] as const;
