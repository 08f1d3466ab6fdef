import { z } from 'zod';
import { TAX_CALENDAR_PHASES, TAX_CALENDAR_SOURCES } from '../../takvim/vergi/calendar.ts';
import { minorSchema } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  isoDateSchema,
  nullableText,
  optionalText,
  requiredDate,
  yilSchema,
} from '../fields.ts';
import { cashflowItemSchema } from '../nakit/cashflow-items.ts';
import { dueMonth } from '../nakit/common.ts';

const ofCompany = { companyId: z.string(), companyName: z.string() };

const calendarItemSchema = z.object({
  id: z.string(),
  /** The row of the calendar that tells of it. */
  calendarId: z.string(),
  /** Whose own fiscal year has moved it; none for one that all share. */
  companyId: nullableText,
  dueDate: z.string(),
  title: z.string(),
  taxType: z.string(),
  periodLabel: nullableText,
  source: z.enum(TAX_CALENDAR_SOURCES),
  /** The program's own row of the same deadline stands in the list, too. */
  isRepeat: z.boolean(),
  sourceLabel: z.string(),
  packageVersion: nullableText,
  basis: nullableText,
  note: nullableText,
  fetchedAt: nullableText,
  daysLeft: z.int(),
  phase: z.enum(TAX_CALENDAR_PHASES),
  plans: z.array(
    z.object({
      ...ofCompany,
      cashflowItemId: z.string(),
      dueDate: z.string(),
      amountMinor: z.int(),
      currency: z.string(),
      status: z.string(),
      /** Somebody has marked it as paid, and the loaded statements of that day don't show it. */
      isUnseenInBank: z.boolean(),
    }),
  ),
  /** Without a declaration where only the office's own list tells of it. */
  filed: z.array(z.object({ ...ofCompany, declarationId: nullableText, filedAt: nullableText })),
  /** What the chosen company still has to pay and hasn't planned; none while nobody knows. */
  unplannedMinor: z.int().nullable(),
});
export type TaxCalendarItem = z.output<typeof calendarItemSchema>;

const calendarChoice = {
  year: yilSchema.optional(),
  month: z.int().min(1).max(12).optional(),
  taxType: z.string().max(120).optional(),
  companyId: idSchema.optional(),
};

export const uyumTakvim = defineProcedure({
  name: 'uyum.takvim',
  description: 'Vergi takvimini, nakit planına eklenen ödemeler ve verilen beyannamelerle birlikte verir.',
  input: z.object({ ...calendarChoice, asOf: isoDateSchema.optional() }),
  output: z.object({
    asOf: z.string(),
    items: z.array(calendarItemSchema),
    attention: z.array(calendarItemSchema),
    attentionDays: z.int(),
    deadlineWindowDays: z.int(),
    taxTypes: z.array(z.string()),
    years: z.array(z.int()),
    totalCount: z.int(),
    lastGibFetch: nullableText,
    /** Of which taxes of the last months too much was paid. */
    overpaid: z.array(z.string()),
    /** Says so when the calendar ends before the days that are asked for. */
    endNote: nullableText,
    note: z.string(),
    suzgec: z
      .object({
        companyId: z.string(),
        sirketAdi: z.string(),
        uygulandi: z.boolean(),
        mukellefiyetAdi: nullableText,
        gizlenen: z.int(),
        aciklama: z.string(),
      })
      .nullable(),
  }),
  permission: 'read',
  module: 'uyum',
});
export type TaxCalendarView = z.output<typeof uyumTakvim.output>;

export const uyumTakvimPlanaEkle = defineProcedure({
  name: 'uyum.takvimPlanaEkle',
  description:
    'Vergi takvimi kalemini şirketin nakit planına ödeme olarak ekler; aynı kalemi ikinci kez eklemez.',
  input: z.object({
    calendarId: idSchema,
    companyId: z.ulid('Bir şirket seçin.'),
    dueDate: requiredDate('Ödeme tarihini yazın.'),
    amountMinor: minorSchema,
    currency: currencySchema,
    note: optionalText(1000),
  }),
  output: cashflowItemSchema,
  permission: 'create',
  module: 'uyum',
  audit: true,
  period: dueMonth,
});

export const uyumTakvimGuncelle = defineProcedure({
  name: 'uyum.takvimGuncelle',
  description: 'GİB vergi takvimini indirir ve yeni yükümlülükleri ekler.',
  input: z.object({}),
  output: z.object({
    status: z.enum(['kapali', 'hata', 'cevrimdisi', 'guncellendi', 'guncel']),
    message: z.string(),
    fetched: z.int(),
    added: z.int(),
    from: nullableText,
    to: nullableText,
  }),
  permission: 'edit',
  module: 'uyum',
  audit: true,
  periodExempt: 'Takvim hiçbir şirkete ait değildir.',
});

const LONGEST_REMINDER_IN_DAYS = 30;

export const uyumIcsAktar = defineProcedure({
  name: 'uyum.icsAktar',
  description: 'Son günleri takvim dosyası olarak dışa aktarır.',
  input: z.object({
    kaynak: z.enum(['vergi-takvimi', 'donem-isleri']),
    hatirlatmaGun: z.int().min(0).max(LONGEST_REMINDER_IN_DAYS).nullable(),
    ...calendarChoice,
    /** Keeps the calendar's rows whose due date has passed. */
    gecmis: z.boolean().default(false),
    includeArchived: z.boolean().default(false),
    from: isoDateSchema.optional(),
    to: isoDateSchema.optional(),
  }),
  output: z.object({
    status: z.enum(['ok', 'iptal']),
    fileName: nullableText,
    yazilan: z.int(),
    atlananSayisi: z.int(),
    atlananlar: z.array(z.object({ baslik: z.string(), neden: z.string() })),
    mesaj: z.string(),
  }),
  permission: 'export',
  module: 'uyum',
  audit: true,
  periodExempt: 'Yalnız dosya yazar; hiçbir kaydı değiştirmez.',
});

export const vergiTakvimiContracts = [
  uyumTakvim,
  uyumTakvimPlanaEkle,
  uyumTakvimGuncelle,
  uyumIcsAktar,
] as const;
