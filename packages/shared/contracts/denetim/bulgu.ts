/*
 * Declares the zod contracts of the `bulgu.*` procedures: a paged list, a set of counts, three
 * changes of status and the opening of a task. The list and the changes share one row schema, so a
 * caller can put the row it gets back in place of its old one and take the next `version` from it.
 * A caller first reads, then writes with the id and version it read. The reads ask for the `read`
 * permission, while the writes share their audit settings through spread objects.
 */
import { z } from 'zod';
import { BULGU_DURUMLARI, BULGU_ONEMLERI } from '../../bulgu/labels.ts';
import { BULGU_KAYNAK_TURLERI, BULGU_TUR_GRUPLARI } from '../../bulgu/sources.ts';
import { TASK_STATUSES } from '../../nakit/tasks.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalDate, reasonSchema, versionSchema } from '../fields.ts';
import { listOrder } from '../list-order.ts';

const text = z.string();
const group = z.enum(BULGU_TUR_GRUPLARI);
const severity = z.enum(BULGU_ONEMLERI);
const status = z.enum(BULGU_DURUMLARI);
const sourceType = z.enum(BULGU_KAYNAK_TURLERI);

export const bulguFiguresSchema = z.array(z.object({ label: text, figure: figureDtoSchema }));

/**
 * Codes travel with their display texts (`severity` with `severityLabel`, `status` with
 * `statusLabel`), so a client needs no label table of its own. The codes are held to the shared
 * enums; a new code has to be added there before an answer with it fits this shape.
 */
const bulguSchema = z.object({
  id: text,
  companyId: nullableText,
  companyName: nullableText,
  periodId: nullableText,
  periodLabel: nullableText,
  runId: nullableText,
  sourceType,
  sourceTypeLabel: text,
  subType: nullableText,
  group,
  groupLabel: text,
  sourceRef: nullableText,
  kaynakEtiketi: nullableText,
  severity,
  severityLabel: text,
  title: text,
  description: text,
  action: text,
  basis: nullableText,
  figures: bulguFiguresSchema,
  status,
  statusLabel: text,
  acceptedReason: nullableText,
  taskId: nullableText,
  gorev: z.object({ id: text, status: z.enum(TASK_STATUSES) }).nullable(),
  firstSeen: text,
  lastSeen: text,
  resolvedAt: nullableText,
  version: z.int(),
});
export type Bulgu = z.output<typeof bulguSchema>;

/**
 * A bare shape, not a schema, so that it can be spread into a larger input or wrapped alone. Both
 * ids are optional and independent: an empty object passes, and so does a period without a
 * company.
 */
const scope = { companyId: idSchema.optional(), periodId: idSchema.optional() };

/**
 * Paging has defaults but the filters have none: `statuses` left out arrives as undefined, so the
 * handler picks the open ones that the description promises. A limit of 100 with offset 200 asks
 * for rows 201 to 300; a limit of 0 or 501 is refused.
 */
export const bulguListe = defineProcedure({
  name: 'bulgu.liste',
  description:
    'Kullanıcının görebildiği bulguları, en önemlisi önde ve sayfa sayfa verir. Durum seçilmezse açık olanları listeler.',
  input: z.object({
    ...scope,
    groups: z.array(group).optional(),
    severities: z.array(severity).optional(),
    statuses: z.array(status).optional(),
    sourceTypes: z.array(sourceType).optional(),
    limit: z.int().min(1).max(500).default(100),
    offset: z.int().min(0).default(0),
    sira: listOrder(['bulgu', 'sirket', 'kaynak']),
  }),
  output: z.object({ items: z.array(bulguSchema), total: z.int(), limit: z.int(), offset: z.int() }),
  permission: 'read',
});

/**
 * A record keyed by an enum needs each of its keys, so a severity with nothing open must still be
 * sent as 0, and `toplam` must be there too.
 */
const openCounts = z.record(z.enum([...BULGU_ONEMLERI, 'toplam']), z.int());

export const bulguOzet = defineProcedure({
  name: 'bulgu.ozet',
  description: 'Bulguları önem, durum, grup ve kaynağa göre sayar.',
  input: z.object(scope),
  output: z.object({
    acik: openCounts,
    kabul: z.int(),
    cozuldu: z.int(),
    bugunDikkat: z.int(),
    buHaftaKapanan: z.int(),
    analizSayisi: z.int(),
    donemsizAcik: z.int(),
    /** The controls of finished analyses that the program hasn't carried out yet, while there are any. */
    bekleyenKontroller: z.array(text).optional(),
    /** Of which companies' saved audits, whose findings stay until they are saved again, the inputs have changed. */
    eskiyenDenetimler: z.array(text),
    gruplar: z.array(z.object({ group, label: text, acik: openCounts })),
    kaynaklar: z.array(z.object({ sourceType, label: text, acik: z.int(), toplam: z.int() })),
    /** The sources that have run here, also those that found nothing. */
    calisanKaynaklar: z.array(text),
  }),
  permission: 'read',
});
export type BulguOzeti = z.output<(typeof bulguOzet)['output']>;

const seen = { id: idSchema, version: versionSchema };
const writing = {
  audit: true,
  periodExempt: 'Bulgu takip kaydıdır; muhasebe tutarını değiştirmez.',
} as const;
/**
 * Each status change takes the version the caller last saw and a reason of 5 to 500 characters,
 * counted after trimming. `as const` keeps values such as 'edit' as literal types when the object
 * is spread.
 */
const settling = {
  ...writing,
  input: z.object({ ...seen, reason: reasonSchema }),
  output: bulguSchema,
  permission: 'edit',
  module: 'uyum',
} as const;

export const bulguKabulEt = defineProcedure({
  name: 'bulgu.kabulEt',
  description:
    'Açık bulguyu gerekçesiyle kabul eder; yeniden üretilse de, ağırlaşmadıkça kabul edilmiş kalır.',
  ...settling,
});

export const bulguCozuldu = defineProcedure({
  name: 'bulgu.cozuldu',
  description: 'Bulguyu çözüldü olarak kapatır; yeniden üretilirse tekrar açılır.',
  ...settling,
});

export const bulguYenidenAc = defineProcedure({
  name: 'bulgu.yenidenAc',
  description: 'Kabul edilmiş veya çözülmüş bulguyu yeniden açar.',
  ...settling,
});

/**
 * This one can't use `settling`: it takes an optional due day in place of a reason and asks for
 * another permission and module. A day left out arrives as null. `durum` tells a new task from one
 * that was there already; both answers carry the task id and the finding.
 */
export const bulguGoreveDonustur = defineProcedure({
  name: 'bulgu.goreveDonustur',
  description: 'Bulgudan görev açar. İptal edilmemiş bir görevi varsa yenisini açmaz, onu verir.',
  input: z.object({ ...seen, vade: optionalDate }),
  output: z.object({ durum: z.enum(['olusturuldu', 'zaten-var']), taskId: text, bulgu: bulguSchema }),
  permission: 'create',
  module: 'nakit',
  ...writing,
});

export const bulguContracts = [
  bulguListe,
  bulguOzet,
  bulguKabulEt,
  bulguCozuldu,
  bulguYenidenAc,
  bulguGoreveDonustur,
] as const;
