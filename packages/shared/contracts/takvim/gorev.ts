import { z } from 'zod';
import { GOREV_KAYNAKLARI, TASK_PRIORITIES, TASK_STATUSES } from '../../takvim/gorev/tasks.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, optionalDate, optionalText, orNone, recordMetaSchema } from '../fields.ts';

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

const LONGEST_DELAY_IN_DAYS = 365;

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
