/*
 * Describes the follow-up work of an audit and the facts typed in for its risk analysis. An action
 * may point to a saved run and a finding; it is opened and corrected by one operation, while its
 * status moves through another that demands a reason. Answers are checked on saving by the schema
 * of their kind and come back with an open payload. Reading and writing settings are shared with
 * the other audit and compliance contracts.
 */
import { z } from 'zod';
import { ANSWER_SCHEMAS, type AnswerKind, AUDIT_ANSWER_KINDS } from '../../denetim/audit/answers.ts';
import { AUDIT_ACTION_STATUSES } from '../../takvim/gorev/audit-actions.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  reasonSchema,
  versionSchema,
} from '../fields.ts';
import { READING_UYUM } from '../uyum/run.ts';
import { WRITING_AUDIT_RISK } from './audit-risk.ts';

/**
 * Calls such as trim or max return new schemas, so this plain one can be reused everywhere.
 */
const text = z.string();
const status = z.enum(AUDIT_ACTION_STATUSES);
/**
 * Id and version are null for a new record and both given for an edit.
 */
const edited = { companyId: idSchema, id: orNone(idSchema), version: orNone(versionSchema) };

/**
 * Being overdue is a flag beside the status, so an action keeps its own status when its due date
 * passes. The finding's title is carried with its code, so a list can be shown without looking the
 * finding up.
 */
const actionSchema = z.object({
  id: text,
  companyId: text,
  runId: nullableText,
  findingCode: text,
  findingTitle: text,
  title: text,
  assigneeUserId: nullableText,
  assigneeName: nullableText,
  dueDate: nullableText,
  status,
  note: nullableText,
  closedAt: nullableText,
  overdue: z.boolean(),
  version: z.int(),
  createdAt: text,
  createdByName: nullableText,
  updatedAt: text,
});
export type AuditAction = z.output<typeof actionSchema>;

/**
 * A record keyed by an enum demands every key, so each status needs a count even when it is 0.
 * 'gecikmis' is no status but an added key, and the counts therefore shouldn't be summed into a
 * total.
 */
export const denetimAksiyonlar = defineProcedure({
  name: 'denetim.aksiyonlar',
  description: 'Şirketin denetim aksiyonlarını, vadesi yakın olan önde verir.',
  input: z.object({ companyId: idSchema, status: orNone(status) }),
  output: z.object({
    items: z.array(actionSchema),
    counts: z.record(z.enum([...AUDIT_ACTION_STATUSES, 'gecikmis']), z.int()),
    assignees: z.array(z.object({ id: text, name: text })),
  }),
  ...READING_UYUM,
});

/**
 * The status is deliberately no input here: it changes only through the operation below, which
 * asks for a reason. An action without a finding may leave the finding's fields out.
 */
export const denetimAksiyonKaydet = defineProcedure({
  name: 'denetim.aksiyonKaydet',
  description: 'Denetim aksiyonu açar veya düzeltir.',
  input: z.object({
    ...edited,
    title: text.trim().min(1, 'Yapılacak işi yazın.').max(400),
    findingCode: text.max(60).default(''),
    findingTitle: text.max(300).default(''),
    runId: orNone(idSchema),
    assigneeUserId: optionalText(26),
    dueDate: optionalDate,
    note: optionalText(2000),
  }),
  output: actionSchema,
  permission: 'create',
  ...WRITING_AUDIT_RISK,
});

export const denetimAksiyonDurum = defineProcedure({
  name: 'denetim.aksiyonDurum',
  description: 'Denetim aksiyonunun durumunu gerekçesiyle değiştirir.',
  input: z.object({ id: idSchema, version: versionSchema, status, reason: reasonSchema }),
  output: actionSchema,
  permission: 'edit',
  ...WRITING_AUDIT_RISK,
});

/**
 * Takes a year, a span of two months or 'genel': "2024" and "2023-07/2024-06" pass, while a single
 * month such as "2024-03" doesn't. Only the shape is checked.
 */
const periodLabel = text.regex(
  /^(\d{4}(-\d{2}\/\d{4}-\d{2})?|genel)$/,
  'Dönemi dört haneli yıl olarak yazın.',
);

/**
 * The payload is unknown on the way out, so a reader must look at the kind and narrow it before
 * use.
 */
const answerSchema = z.object({
  id: text,
  companyId: text,
  periodLabel: text,
  kind: text,
  payload: z.unknown(),
  version: z.int(),
  status: text,
  updatedAt: text,
  updatedByName: nullableText,
});
export type AuditAnswer = z.output<typeof answerSchema>;

/**
 * The type parameter ties each kind to its own payload schema; with a plain AnswerKind every
 * member of the union would be typed with all payloads.
 */
const answer = <Kind extends AnswerKind>(kind: Kind) =>
  z.object({ ...edited, periodLabel, kind: z.literal(kind), payload: ANSWER_SCHEMAS[kind] });

/**
 * The kind chooses which payload schema applies. A kind added to the answer schemas can't be saved
 * until it has its own line here, even if the listing below already accepts it as a filter.
 */
export const denetimYanitKaydet = defineProcedure({
  name: 'denetim.yanitKaydet',
  description: 'Denetim riski için elle girilen bilgiyi, şirket profilini veya gelen bir yazıyı kaydeder.',
  input: z.discriminatedUnion('kind', [
    answer('kdv_beyan'),
    answer('beyan_uyum'),
    answer('banka_pos'),
    answer('sgk'),
    answer('profil'),
    answer('tedarikci'),
    answer('iliskili'),
    answer('kurgan_anket'),
    answer('uyum_sartlari'),
    answer('yazi'),
  ]),
  output: answerSchema,
  permission: 'create',
  ...WRITING_AUDIT_RISK,
});

export const denetimYanitlar = defineProcedure({
  name: 'denetim.yanitlar',
  description: 'Şirketin denetim riski için elle girilmiş bilgilerini ve yazılarını verir.',
  input: z.object({
    companyId: idSchema,
    periodLabel: orNone(periodLabel),
    kind: orNone(z.enum(AUDIT_ANSWER_KINDS)),
  }),
  output: z.array(answerSchema),
  ...READING_UYUM,
});

export const auditRecordContracts = [
  denetimAksiyonlar,
  denetimAksiyonKaydet,
  denetimAksiyonDurum,
  denetimYanitKaydet,
  denetimYanitlar,
] as const;
