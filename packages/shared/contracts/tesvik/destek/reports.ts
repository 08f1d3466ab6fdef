// The support reports, and their snapshots that never change. They share the namespace of the certification files.
import { z } from 'zod';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, orNone, reasonSchema } from '../../fields.ts';
import { companyInput, PERIOD_EXEMPT } from '../records.ts';

/**
 * Describes a snapshot without carrying its content: the hash, the engine version and the two
 * counts tell what was frozen, but the document itself isn't a field. `asOf` and `createdAt` are
 * separate, so the day reported on needn't be read from the time of creation.
 */
export const anlikGoruntuSchema = z.object({
  id: z.string(),
  revision: z.int(),
  createdAt: z.string(),
  createdByName: nullableText,
  reason: nullableText,
  /** SHA-256 of the frozen document. */
  resultHash: z.string(),
  asOf: z.string(),
  engineVersion: z.string(),
  parameterCount: z.int(),
  documentCount: z.int(),
});
export type AnlikGoruntu = z.output<typeof anlikGoruntuSchema>;

/**
 * Bounded text and not an enum, so an unknown report kind of 1 to 60 characters passes the parse.
 * Whether such a report exists has to be settled after it.
 */
const kind = z.string().min(1).max(60);

/**
 * The company is optional, and `lastSnapshot` is nullable for each report, so the list of reports
 * can be given with no company chosen or nothing frozen yet.
 */
export const ymmRaporlar = defineProcedure({
  name: 'ymm.raporlar',
  description: 'Destek raporlarını kaynaklarıyla ve seçilen şirketin son anlık görüntüleriyle verir.',
  input: z.object({ companyId: idSchema.optional() }),
  output: z.object({
    headline: z.string(),
    attention: z.array(z.string()),
    next: z.array(z.string()),
    reports: z.array(
      z.object({
        kind: z.string(),
        code: z.string(),
        title: z.string(),
        description: z.string(),
        limit: z.string(),
        sources: z.array(
          z.object({
            code: z.string(),
            name: z.string(),
            registered: z.boolean(),
            headings: z.array(z.string()),
          }),
        ),
        lastSnapshot: anlikGoruntuSchema.nullable(),
      }),
    ),
  }),
  permission: 'read',
  module: 'tesvik',
});

/**
 * Zod tries the two shapes in order and takes the first that fits. An input with both `fileId` and
 * `reportKind` therefore parses as a file request, and `reportKind` is dropped as an unknown key.
 */
export const ymmAnlikGoruntuler = defineProcedure({
  name: 'ymm.anlikGoruntuler',
  description:
    'Bir YMM dosyasının ya da bir şirketin destek raporunun anlık görüntülerini, en yenisi önde, verir.',
  input: z.union([
    z.object({ ...companyInput, fileId: idSchema }),
    z.object({ ...companyInput, reportKind: kind }),
  ]),
  output: z.object({ snapshots: z.array(anlikGoruntuSchema) }),
  permission: 'read',
  module: 'tesvik',
});

/**
 * The input has no date, since the report is made from the records as they stand. The answer is
 * the snapshot's description, in the same shape as the entries of the list above.
 */
export const ymmRaporDondur = defineProcedure({
  name: 'ymm.raporDondur',
  description:
    'Şirketin destek raporunu bugünkü kayıtlarla hazırlar ve sonradan değişmeyen bir anlık görüntü olarak saklar.',
  input: z.object({ ...companyInput, kind, reason: orNone(reasonSchema) }),
  output: anlikGoruntuSchema,
  permission: 'edit',
  module: 'tesvik',
  audit: true,
  periodExempt: PERIOD_EXEMPT,
  auditFields: ['companyId', 'kind'],
});

/**
 * `as const` makes this a tuple, so each contract keeps its own input and output types instead of
 * merging into one union.
 */
export const destekRaporContracts = [ymmRaporlar, ymmAnlikGoruntuler, ymmRaporDondur] as const;
