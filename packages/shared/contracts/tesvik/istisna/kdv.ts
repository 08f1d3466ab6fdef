/*
 * Describes the messages for VAT exemption results and the machines bought under them. A trial
 * calculation and the save share one wizard input; the save stores a run together with its
 * machines, and later changes go through the machine contract alone, since the run itself is not
 * edited. The list returns the runs with their machines and how each machine's watch period
 * stands. Both ways of writing a machine use the same field maps and the same event check, so
 * their rules cannot drift apart.
 */
import { z } from 'zod';
import { kdvWizardInputSchema } from '../../../tesvik/istisna/kdv/input.ts';
import {
  kdvResultSchema,
  RESULT_STATUSES,
  VERDICTS,
  WATCH_STATES,
} from '../../../tesvik/istisna/kdv/result.ts';
import {
  KDV_WIZARDS,
  MACHINE_EVENT_KINDS,
  MACHINE_KINDS,
  type MachineEventKind,
} from '../../../tesvik/istisna/kdv/vocabulary.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  idSchema,
  isoDateSchema,
  monthSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  requiredDate,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import { companyInput, idOrNull, nullableInt, supportRecordSchema, updateFields } from '../records.ts';
import { ISTISNA_READ, ISTISNA_WRITE, notesSchema, savedRecordSchema } from './operations.ts';

/**
 * Spread into both the run save and the machine save. The price may be unknown, but the purchase
 * date is required because the event check compares against it.
 */
const machineFields = {
  description: z
    .string()
    .trim()
    .min(2, 'Makinenin adını yazın.')
    .max(300, 'En fazla 300 karakter yazılabilir.'),
  kind: z.enum(MACHINE_KINDS),
  amountMinor: nullableMinor,
  purchaseDate: requiredDate('Alış tarihini seçin.'),
  invoiceNo: optionalText(60),
  /** On the certificate's list; none when nobody looked. */
  inList: orNone(z.boolean()),
};

/** What became of the machine after it was bought. */
const eventFields = {
  eventKind: orNone(z.enum(MACHINE_EVENT_KINDS)),
  eventDate: optionalDate,
  eventNote: optionalText(500),
};

/**
 * The part of a machine input that checkEvent reads, so objects with more fields, such as the
 * machine save with its company and run, fit it as well.
 */
interface MachineEvent {
  eventKind: MachineEventKind | null;
  eventDate: string | null;
  /**
   * Never null, unlike the event date, so the comparison has a day to work with.
   */
  purchaseDate: string;
}

/**
 * Reports all broken rules and does not stop at the first. A machine bought on 2024-03-10 with an
 * event date of 2024-03-01 and no kind gets two issues, one on eventKind and one on eventDate. For
 * a machine inside a run, zod puts the list position in front of the path, so the third machine's
 * issue lands at machines, 2, eventDate.
 */
function checkEvent({ eventKind, eventDate, purchaseDate }: MachineEvent, issues: z.RefinementCtx): void {
  // Kind and date go together: both empty means nothing has happened to the machine, and both
  // filled records an event.
  if (eventKind && !eventDate)
    issueAt(issues, ['eventDate'], 'Olay türü seçildiyse olay tarihi de girilmelidir.');
  if (eventDate && !eventKind)
    issueAt(issues, ['eventKind'], 'Olay tarihi girildiyse olay türü seçilmelidir.');
  // Comparing text gives the right order because year-month-day dates sort the same way as the
  // days they name. An event on the purchase day itself is accepted.
  if (eventDate && eventDate < purchaseDate)
    issueAt(issues, ['eventDate'], 'Olay tarihi alış (teslim) tarihinden önce olamaz.');
}

/**
 * note is removed from the common record fields; a machine has eventNote instead. watch describes
 * a state in time and is not something the caller saves. Its state adds 'izleme_disi' to the
 * shared watch states, for a machine outside the watch.
 */
const machineSchema = supportRecordSchema.omit({ note: true }).extend({
  runId: z.string(),
  description: z.string(),
  kind: z.enum(MACHINE_KINDS),
  amountMinor: nullableInt,
  purchaseDate: z.string(),
  invoiceNo: nullableText,
  inList: z.boolean().nullable(),
  eventKind: z.enum(MACHINE_EVENT_KINDS).nullable(),
  eventDate: nullableText,
  eventNote: nullableText,
  watch: z.object({
    watched: z.boolean(),
    startDate: nullableText,
    endDate: nullableText,
    state: z.enum([...WATCH_STATES, 'izleme_disi']),
    exposureVat: figureDtoSchema,
    note: z.string(),
  }),
});
export type KdvMachine = z.output<typeof machineSchema>;

/**
 * The amounts may be null one by one, so a missing figure is not shown as 0. machineOverall has an
 * extra value, 'izleme_yok', that differs from the 'izleme_disi' of a single machine; code that
 * handles both must not mix them. input and snapshot can be null while the flat columns are still
 * filled.
 */
const runSchema = supportRecordSchema.extend({
  wizard: z.enum(KDV_WIZARDS),
  title: z.string(),
  projectId: nullableText,
  projectLabel: nullableText,
  certificateId: nullableText,
  certificateLabel: nullableText,
  calcDate: z.string(),
  periodKey: nullableText,
  verdict: z.enum(VERDICTS),
  resultStatus: z.enum(RESULT_STATUSES),
  exemptBaseMinor: nullableInt,
  taxableBaseMinor: nullableInt,
  calculatedVatMinor: nullableInt,
  loadedVatMinor: nullableInt,
  deductibleVatMinor: nullableInt,
  carryForwardMinor: nullableInt,
  refundEvalMinor: nullableInt,
  filingLineCode: nullableText,
  filingLineSource: nullableText,
  catalogVersion: z.string(),
  iadeRef: nullableText,
  /** To open it in the wizard again. */
  input: kdvWizardInputSchema.nullable(),
  /** The result as it was saved; none when an earlier build's no longer reads. */
  snapshot: kdvResultSchema.nullable(),
  machines: z.array(machineSchema),
  /** As it stands on the day of the list. */
  machineOverall: z.enum([...WATCH_STATES, 'izleme_yok']),
  machineExposureVat: figureDtoSchema,
});
export type KdvRun = z.output<typeof runSchema>;

/**
 * Takes no title, project or machines, as nothing is stored; its result has the same shape as a
 * run's snapshot.
 */
export const istisnaKdvDegerlendir = defineProcedure({
  ...ISTISNA_READ,
  name: 'istisna.kdvDegerlendir',
  description: 'Bir KDV istisnası sihirbazını hesaplar; hiçbir şey kaydetmez.',
  input: z.object({ ...companyInput, input: kdvWizardInputSchema }),
  output: kdvResultSchema,
});

/**
 * permission comes after the spread so that it replaces any value ISTISNA_WRITE brings; moved
 * above it, it could be overwritten. There are no updateFields, because a saved run is not edited:
 * a correction is a new run that brings the machines along, which is why they are accepted here
 * with their events.
 */
export const istisnaKdvKaydet = defineProcedure({
  ...ISTISNA_WRITE,
  permission: 'create',
  name: 'istisna.kdvKaydet',
  description:
    'KDV istisnası sonucunu makineleriyle kaydeder. Kayıt sonradan değişmez; beyanname, tahakkuk ve iade kaydı oluşturmaz.',
  input: z
    .object({
      ...companyInput,
      input: kdvWizardInputSchema,
      title: z
        .string()
        .trim()
        .min(3, 'Kayıt adı en az 3 karakter olmalıdır.')
        .max(200, 'En fazla 200 karakter yazılabilir.'),
      projectId: idOrNull,
      certificateId: idOrNull,
      periodKey: monthSchema.optional(),
      filingLineCode: optionalText(40),
      filingLineSource: optionalText(300),
      iadeRef: optionalText(120),
      note: optionalText(1000),
      /** A corrected result takes over the machines of the old one with their events. */
      machines: z
        .array(z.object({ ...machineFields, ...eventFields }).superRefine(checkEvent))
        .max(200, 'En fazla 200 makine kaydedilebilir.')
        .default([]),
    })
    .superRefine(({ filingLineCode, filingLineSource }, issues) => {
      // A filing line code needs its source. The reverse is allowed, so a source without a code
      // passes.
      if (filingLineCode && !filingLineSource)
        issueAt(issues, ['filingLineSource'], 'Beyan satırı kodunu kaynağıyla birlikte yazın.');
    }),
  output: savedRecordSchema,
});

/**
 * runId ties the machine to an existing run, and updateFields allows changing it later, for
 * example to record a sale. The purchase date is required on such a change as well, so the event
 * date can be checked against it.
 */
export const istisnaKdvMakineKaydet = defineProcedure({
  ...ISTISNA_WRITE,
  name: 'istisna.kdvMakineKaydet',
  description:
    'İstisnayla alınan makineyi ya da makinenin satış, devir ve amaç dışı kullanım olayını kaydeder.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      runId: idSchema,
      ...machineFields,
      ...eventFields,
      reason: optionalText(500),
    })
    .superRefine(checkEvent),
  output: savedRecordSchema,
});

/**
 * asOf is optional and stays undefined when omitted. Without a wizard the list is not narrowed to
 * one kind, and archived runs appear on request.
 */
export const istisnaKdvKayitlari = defineProcedure({
  ...ISTISNA_READ,
  name: 'istisna.kdvKayitlari',
  description: 'Kayıtlı KDV istisnası sonuçlarını ve makinelerin bugünkü izleme durumunu verir.',
  input: z.object({
    ...companyInput,
    asOf: isoDateSchema.optional(),
    includeArchived: z.boolean().default(false),
    wizard: z.enum(KDV_WIZARDS).optional(),
  }),
  output: notesSchema.extend({ runs: z.array(runSchema) }),
});
export type KdvRunList = z.output<typeof istisnaKdvKayitlari.output>;

/**
 * A new contract has to be listed here as well, since tesvikOperations takes this tuple and not
 * the single exports.
 */
export const istisnaKdvContracts = [
  istisnaKdvDegerlendir,
  istisnaKdvKaydet,
  istisnaKdvMakineKaydet,
  istisnaKdvKayitlari,
] as const;
