/*
 * Declares the calculator procedures: one contract for each tool, generated from the kind list,
 * and separate ones that store, list, pin, archive, compare and print calculations. A tool call
 * stores nothing; `hesap.kaydet` takes the request, calculates again and returns the stored
 * record. Archiving and pinning send that record's `version` back. Recalculating with the current
 * parameters leaves the record as it was and adds a snapshot, returned together with the
 * differences.
 */
import { z } from 'zod';
import { HESAP_INPUTS, hesapRequestSchema } from '../../karar/hesap/inputs.ts';
import { snapshotDiffSchema, snapshotParameterSchema } from '../../karar/hesap/kayit/snapshot-diff.ts';
import {
  HESAP_COMPARE_MAX,
  HESAP_KIND_LABELS,
  HESAP_KINDS,
  HESAP_TOOL_PROCEDURES,
  type HesapKind,
} from '../../karar/hesap/kinds.ts';
import { hesapFigureSchema, hesapSonucSchema } from '../../karar/hesap/result.ts';
import { mevzuatGerekcesiSchema } from '../../parametre/parametre-isareti.ts';
import { figureDtoSchema, sourceRefDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';
import { reportOutputSchema } from '../rapor/rapor.ts';

const READ = { permission: 'read', module: 'karar' } as const;
const NO_MONTH = 'Hesap kaydı bir muhasebe dönemine yazmaz.';
/**
 * Has no `permission`, so a contract that spreads it has to name its own: 'create', 'edit' or
 * 'export'.
 */
const WRITE = { module: 'karar', audit: true, periodExempt: NO_MONTH } as const;

const companyId = idSchema.nullish();
const kind = z.enum(HESAP_KINDS);
const status = z.enum(['aktif', 'arsiv']);
/**
 * Trimmed first, so ' a ' counts as one character and fails the minimum of 2.
 */
const title = z
  .string()
  .trim()
  .min(2, 'Kayda en az 2 karakterlik bir ad verin.')
  .max(120, 'Kayıt adı en fazla 120 karakter olabilir.');

/**
 * The declared return type turns the union of tool inputs into one object type on which `extend`
 * can be called. In exchange the type checker no longer knows a tool's fields; at run time the
 * tool's own schema still checks them.
 */
const inputOf = (tool: HesapKind): z.ZodObject => HESAP_INPUTS[tool];

/**
 * `companyId` is added to the tool's fields and would replace one of the same name. The name,
 * label and input are all looked up by kind, so a new kind needs an entry in each of the three
 * tables.
 */
const toolContract = (tool: HesapKind) =>
  defineProcedure({
    name: HESAP_TOOL_PROCEDURES[tool],
    description: `${HESAP_KIND_LABELS[tool]} hesabını yapar; girdi hataları sonucun içinde döner ve hiçbir şey kaydedilmez.`,
    input: inputOf(tool).extend({ companyId }),
    output: hesapSonucSchema,
    ...READ,
  });

/**
 * Keeps `kind` beside the contract so that a tool can be found by it; `hesapContracts` drops it
 * again.
 */
export const hesapToolContracts = HESAP_KINDS.map((tool) => ({ kind: tool, contract: toolContract(tool) }));

/**
 * `input` is an open record because its shape depends on `kind`, and its values are unknown until
 * checked. `result` may be null, so code that reads a record must handle one without it.
 */
export const calculationSchema = recordMetaSchema.extend({
  id: idSchema,
  companyId: nullableText,
  companyName: nullableText,
  kind,
  title: z.string(),
  input: z.record(z.string(), z.unknown()),
  result: hesapSonucSchema.nullable(),
  sources: z.array(sourceRefDtoSchema),
  note: nullableText,
  pinned: z.boolean(),
  status,
  summary: z.string(),
  createdByName: nullableText,
});
export type Calculation = z.output<typeof calculationSchema>;

export const hesapKaydet = defineProcedure({
  name: 'hesap.kaydet',
  description:
    'Bir hesabı yeniden yapıp girdisi, sonucu ve kaynaklarıyla saklar; hatalı bir sonucu kaydetmez.',
  input: z.object({
    companyId,
    title,
    note: optionalText(2000),
    pinned: z.boolean().default(false),
    request: hesapRequestSchema,
    asOf: optionalDate,
  }),
  output: calculationSchema,
  permission: 'create',
  ...WRITE,
});

/**
 * `limit` becomes 200 when missing; 0 and 501 are refused, not moved into the range.
 */
export const hesapListe = defineProcedure({
  name: 'hesap.liste',
  description:
    'Kayıtlı hesapları, sabitlenenler önde ve en yeniden başlayarak, tabloları olmadan verir; şirketten bağımsız olanlar her listede yer alır.',
  input: z.object({
    companyId,
    independentOnly: z.boolean().default(false),
    kind: kind.optional(),
    includeArchived: z.boolean().default(false),
    limit: z.int().min(1).max(500).default(200),
    search: optionalText(120),
  }),
  output: z.array(calculationSchema),
  ...READ,
});

export const hesapGetir = defineProcedure({
  name: 'hesap.getir',
  description: 'Kayıtlı bir hesabı girdisi ve kaydedildiği günkü sonucuyla verir.',
  input: z.object({ id: idSchema }),
  output: calculationSchema,
  ...READ,
});

export const hesapArsivle = defineProcedure({
  name: 'hesap.arsivle',
  description: 'Kayıtlı bir hesabı arşive alır ya da arşivden çıkarır.',
  input: z.object({ id: idSchema, version: versionSchema, status, reason: reasonSchema }),
  output: calculationSchema,
  permission: 'edit',
  ...WRITE,
});

export const hesapSabitle = defineProcedure({
  name: 'hesap.sabitle',
  description: 'Kayıtlı bir hesabı listenin başına sabitler ya da sabitlemeyi kaldırır.',
  input: z.object({ id: idSchema, version: versionSchema, pinned: z.boolean() }),
  output: calculationSchema,
  permission: 'edit',
  ...WRITE,
});

/**
 * Positions follow `ids`: with two ids, index 1 is the second record in `values` and `currencies`.
 * A null holds the place of a figure that a record lacks; dropping it would shift later values to
 * the wrong record. The limit's message is built from the same constant as the limit, so they
 * change together.
 */
export const hesapKarsilastir = defineProcedure({
  name: 'hesap.karsilastir',
  description: 'Aynı türden kayıtlı hesapları, yeniden hesaplamadan ve verilen sırayla yan yana koyar.',
  input: z.object({
    ids: z
      .array(idSchema)
      .min(2, 'Karşılaştırmak için en az iki hesap seçin.')
      .max(HESAP_COMPARE_MAX, `En fazla ${HESAP_COMPARE_MAX} hesap karşılaştırılabilir.`),
  }),
  output: z.object({
    kind,
    records: z.array(calculationSchema),
    rows: z.array(
      hesapFigureSchema.pick({ key: true, label: true, format: true, currency: true }).extend({
        values: z.array(figureDtoSchema.nullable()),
        /** Of each value; `currency` is only the first one's. */
        currencies: z.array(nullableText),
      }),
    ),
    inputRows: z.array(z.object({ label: z.string(), values: z.array(nullableText) })),
  }),
  ...READ,
});

/**
 * Prints either a stored record, by `id`, or the result of a `request`. Spreading `WRITE` makes
 * the export audited as well.
 */
export const hesapPdf = defineProcedure({
  name: 'hesap.pdf',
  description: 'Kayıtlı bir hesabı ya da verilen girdinin sonucunu PDF hesap sayfası olarak yazar.',
  input: z.object({
    id: idSchema.nullish(),
    request: hesapRequestSchema.nullish(),
    companyId,
    title: optionalText(120),
    asOf: optionalDate,
    openAfter: z.boolean().default(false),
  }),
  output: reportOutputSchema,
  permission: 'export',
  ...WRITE,
});

/**
 * Sends `stateLabel` in place of a parameter's `state`, so a reader gets text to show and can't
 * branch on the code.
 */
const snapshotSchema = z.object({
  id: idSchema,
  sourceTable: z.string(),
  sourceId: z.string(),
  companyId: nullableText,
  calcKind: z.string(),
  revision: z.int(),
  supersedesId: nullableText,
  asOf: z.string(),
  engineVersion: z.string(),
  createdAt: z.string(),
  createdByName: nullableText,
  reason: z.string(),
  resultHash: z.string(),
  parameters: z.array(snapshotParameterSchema.omit({ state: true }).extend({ stateLabel: z.string() })),
  documentLinks: z.array(sourceRefDtoSchema.pick({ kind: true, id: true, label: true })),
  headline: hesapFigureSchema.omit({ key: true, hint: true }).nullable(),
  diffSummary: nullableText,
});
export type CalcSnapshot = z.output<typeof snapshotSchema>;

export const uyumHesapAnlikGoruntuler = defineProcedure({
  name: 'uyum.hesapAnlikGoruntuler',
  description: 'Kayıtlı bir hesabın anlık görüntülerini en eskiden başlayarak verir.',
  input: z.object({ calculationId: idSchema }),
  output: z.object({ calculationId: idSchema, snapshots: z.array(snapshotSchema) }),
  ...READ,
});

/**
 * Takes the array element from the base schema and extends it, so a parameter field added there
 * appears here too. `extend` replaces the old `parameters` and keeps the rest of the diff.
 */
const explainedDiffSchema = snapshotDiffSchema.extend({
  parameters: z.array(
    /** The change of the law behind the new value, when one is known. */
    snapshotDiffSchema.shape.parameters.element.extend({
      mevzuatGerekcesi: mevzuatGerekcesiSchema.nullable(),
    }),
  ),
});

/**
 * `module` stands after the spread so that 'uyum' wins over the 'karar' in `WRITE`; moved before
 * it, the procedure would fall under 'karar'.
 */
export const uyumHesapYenidenHesapla = defineProcedure({
  name: 'uyum.hesapYenidenHesapla',
  description:
    'Kayıtlı bir hesabı güncel parametre defteriyle yeniden yapar ve farkıyla yeni bir revizyon olarak saklar; kayıt değişmez.',
  input: z.object({ calculationId: idSchema, reason: reasonSchema }),
  output: z.object({ snapshot: snapshotSchema, diff: explainedDiffSchema }),
  permission: 'edit',
  ...WRITE,
  module: 'uyum',
});

export const hesapContracts = [
  ...hesapToolContracts.map(({ contract }) => contract),
  hesapKaydet,
  hesapListe,
  hesapGetir,
  hesapArsivle,
  hesapSabitle,
  hesapKarsilastir,
  hesapPdf,
  uyumHesapAnlikGoruntuler,
  uyumHesapYenidenHesapla,
] as const;
