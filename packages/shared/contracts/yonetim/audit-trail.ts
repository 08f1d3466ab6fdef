/*
 * Declares the reads of the audit trail: a filtered list in pages, one entry in full, and the
 * values to filter by. List rows just tell whether there are values from before and after; the
 * values themselves and the hashes come with the single entry, fetched by its id. All three ask
 * for the 'history' permission.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { isoDateSchema } from '../fields.ts';

const PAGE_MAX = 500;

const auditEntryView = z.object({
  id: z.string(),
  at: z.string(),
  userId: z.string().nullable(),
  /** null for what the program did by itself. */
  username: z.string().nullable(),
  /** By default the name of the operation. */
  action: z.string(),
  /** What was done to the record: "Düzeltildi". */
  actionLabel: z.string(),
  /** What the operation does, in a sentence. */
  actionSentence: z.string(),
  entityTable: z.string().nullable(),
  entityId: z.string().nullable(),
  companyId: z.string().nullable(),
  reason: z.string().nullable(),
  hasBefore: z.boolean(),
  hasAfter: z.boolean(),
});
export type AuditEntryView = z.infer<typeof auditEntryView>;

/**
 * before and after have the type unknown because their shape depends on the table, so a reader has
 * to narrow them before use.
 */
const auditEntryDetail = auditEntryView.extend({
  before: z.unknown(),
  after: z.unknown(),
  prevHash: z.string(),
  hash: z.string(),
});

/** An empty filter is none. */
const given = <Filter extends z.ZodType<string>>(filter: Filter) => z.literal('').or(filter).optional();
/**
 * Accepts a missing value, an empty string or up to 200 characters. A cleared form field can thus
 * be sent as it is.
 */
const text = given(z.string().max(200));

export const denetimList = defineProcedure({
  name: 'denetim.list',
  description:
    'Denetim izini süzgeçlere göre sayfa sayfa verir, en yeni kayıt önce. Hiçbir kaydı değiştirmez.',
  input: z.object({
    from: given(isoDateSchema),
    to: given(isoDateSchema),
    userId: text,
    username: text,
    action: text,
    entityTable: text,
    entityId: text,
    companyId: text,
    limit: z.int().min(1).max(PAGE_MAX).default(100),
    offset: z.int().min(0).default(0),
  }),
  output: z.object({ rows: z.array(auditEntryView), total: z.int() }),
  permission: 'history',
  module: 'yonetim',
  // Uses || and not ??, because an empty filter may arrive as '': both '' and undefined become
  // null, while ?? would pass '' on as if it were a company's id.
  companyId: ({ companyId }) => companyId || null,
});

export const denetimGet = defineProcedure({
  name: 'denetim.get',
  description:
    'Bir denetim izi kaydını önceki ve sonraki değerleriyle ve zincir özetleriyle verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ id: z.string().max(100) }),
  output: auditEntryDetail,
  permission: 'history',
  module: 'yonetim',
});

/**
 * userId and username may be null here too, since entries that the program made by itself have no
 * user name.
 */
export const denetimFacets = defineProcedure({
  name: 'denetim.facets',
  description: 'Denetim izinin süzülebileceği işlemleri, tabloları ve kullanıcıları listeler.',
  input: z.object({}),
  output: z.object({
    actions: z.array(z.string()),
    actionLabels: z.record(z.string(), z.string()),
    tables: z.array(z.string()),
    users: z.array(z.object({ userId: z.string().nullable(), username: z.string().nullable() })),
  }),
  permission: 'history',
  module: 'yonetim',
});

export const denetimContracts = [denetimList, denetimGet, denetimFacets] as const;
