// Supports, the shares that they take of expenses, staff time and revenues, and the calculations that they concern.
import { z } from 'zod';
import { DESTEK_STATUS_TARGETS } from '../../../tesvik/destek/projects.ts';
import {
  ALLOCATION_MODES,
  ALLOCATION_SOURCE_KINDS,
  BENEFIT_KIND_CODES,
  IMPACT_ACTIONS,
  SUMMED_BUCKETS,
  type SummaryBucket,
} from '../../../tesvik/destek/support-records.ts';
import { ALLOCATION_ISSUE_CODES, ALLOCATION_SEVERITIES } from '../../../tesvik/destek/supports/allocation.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, optionalText, reasonSchema, versionSchema } from '../../fields.ts';
import {
  companyInput,
  nullableInt,
  SUPPORT_WRITE,
  scopeInput,
  statusInput,
  supportRecordSchema,
  updateFields,
} from '../records.ts';
import { destekDestekSchema } from './supports.ts';

/**
 * Spread into the three queries below. `as const` keeps 'read' and 'tesvik' as literal types,
 * where a plain object would widen them to string.
 */
const READ = { permission: 'read', module: 'tesvik' } as const;
const texts = z.array(z.string());

/**
 * The share as it is stored: `mode` tells how it was stated, `amountMinor` and `percent` hold what
 * was entered, and `resolvedMinor` holds the resulting amount. All three figures may be null, so a
 * reader has to check before adding them up.
 */
export const destekTahsisSchema = supportRecordSchema.extend({
  companyId: z.string(),
  supportId: z.string(),
  sourceKind: z.enum(ALLOCATION_SOURCE_KINDS),
  sourceId: z.string(),
  mode: z.enum(ALLOCATION_MODES),
  amountMinor: nullableInt,
  percent: nullableText,
  resolvedMinor: nullableInt,
});

/**
 * `status` here replaces any that the base record has, since the later definition wins in extend:
 * an impact is open ('aktif') or resolved ('cozuldu'), not archived. It points both at the support
 * that changed and at the saved calculation concerned.
 */
export const destekEtkiSchema = supportRecordSchema.extend({
  status: z.enum(['aktif', 'cozuldu']),
  companyId: z.string(),
  supportId: z.string(),
  calculationId: z.string(),
  calcKind: z.string(),
  asOf: z.string(),
  action: z.enum(IMPACT_ACTIONS),
  message: z.string(),
});

/**
 * A line of the summary may fall into 'haric', but the `buckets` record is keyed by SUMMED_BUCKETS
 * alone, so an excluded line's bucket can't be looked up there; its total is under `excluded`.
 * `satisfies` makes the compiler refuse a name that isn't a SummaryBucket while keeping the
 * literal types that z.enum needs.
 */
const BUCKETS = [...SUMMED_BUCKETS, 'haric'] as const satisfies readonly SummaryBucket[];

/** What supports come to, each kind as what it is. */
export const destekOzetSchema = z.object({
  buckets: z.record(z.enum(SUMMED_BUCKETS), figureDtoSchema.nullable()),
  benefitTotal: figureDtoSchema.nullable(),
  excluded: z.array(
    z.object({
      kind: z.enum(BENEFIT_KIND_CODES),
      label: z.string(),
      reason: z.string(),
      total: figureDtoSchema,
    }),
  ),
  lines: z.array(
    z.object({
      id: z.string(),
      label: z.string(),
      kind: z.enum(BENEFIT_KIND_CODES),
      bucket: z.enum(BUCKETS),
      counted: figureDtoSchema,
      basisMinor: nullableInt,
      excludedReason: nullableText,
      decisionExcluded: z.boolean(),
    }),
  ),
  unknownCount: z.int(),
  estimateCount: z.int(),
});
export type DestekOzeti = z.output<typeof destekOzetSchema>;

/**
 * Shared by the list, destekTahsisler, and by the answer to a save, destekTahsisKaydet, so a
 * client can show both in the same way. A change of shape reaches both.
 */
export const tahsisSorunuSchema = z.object({
  code: z.enum(ALLOCATION_ISSUE_CODES),
  severity: z.enum(ALLOCATION_SEVERITIES),
  message: z.string(),
  sourceKey: z.string(),
});

/**
 * One answer holds the summary, the supports and the impacts, so a screen needs no second call to
 * put them together. Company name and allocated amount are there for each support, whereas
 * project, party and programme names may be null and need a fallback when shown.
 */
export const destekDestekler = defineProcedure({
  ...READ,
  name: 'destek.destekler',
  description:
    'Destekleri toplamlarıyla ve değişen desteklerin etkilediği kayıtlı hesaplarla birlikte verir.',
  input: scopeInput,
  output: z.object({
    asOf: z.string(),
    headline: z.string(),
    attention: texts,
    next: texts,
    summary: destekOzetSchema,
    supports: z.array(
      destekDestekSchema.extend({
        companyName: z.string(),
        projectCode: nullableText,
        projectTitle: nullableText,
        partyName: nullableText,
        programCode: nullableText,
        programName: nullableText,
        /** What its active allocations come to. */
        allocatedMinor: z.int(),
      }),
    ),
    /** Open first; the resolved ones only with the archive. */
    impacts: z.array(destekEtkiSchema.extend({ companyName: z.string(), supportTitle: z.string() })),
  }),
});
export type DesteklerView = z.output<typeof destekDestekler.output>;

/** A source with what its active allocations leave of it. */
export const tahsisKaynagiSchema = z.object({
  key: z.string(),
  kind: z.enum(ALLOCATION_SOURCE_KINDS),
  id: z.string(),
  label: z.string(),
  totalMinor: nullableInt,
  allocatedMinor: z.int(),
  /** None when the source has no amount. */
  remainingMinor: nullableInt,
});
export type TahsisKaynagi = z.output<typeof tahsisKaynagiSchema>;

/**
 * No schema below refers to this number: the answers carry their page size in `limit` as a plain
 * integer. Changing it here doesn't change what the contract accepts, and a client can step its
 * `offset` by the `limit` it received.
 */
export const MOST_ALLOCATIONS = 200;

/**
 * `issues` may be cut short, so its length is no count; `issueCounts` is where the numbers per
 * severity belong. That record is keyed by an enum, so each severity needs an entry, 0 where there
 * is none. Both fields stay required when `withIssues` is false.
 */
export const destekTahsisler = defineProcedure({
  ...READ,
  name: 'destek.tahsisler',
  description:
    'Desteklerin gider, varlık, personel-zaman ve gelirlere tahsislerini sayfa sayfa, çakışma kontrolünün bulduklarıyla verir.',
  input: scopeInput.extend({
    supportId: idSchema.optional(),
    offset: z.int().min(0).default(0),
    /** The check reads every allocation: a list that doesn't show what it found does without. */
    withIssues: z.boolean().default(true),
  }),
  output: z.object({
    allocations: z.array(
      destekTahsisSchema.extend({
        companyName: z.string(),
        supportTitle: z.string(),
        source: tahsisKaynagiSchema,
      }),
    ),
    total: z.int(),
    limit: z.int(),
    /** The worst first; of very many only the first. */
    issues: z.array(tahsisSorunuSchema),
    issueCounts: z.record(z.enum(ALLOCATION_SEVERITIES), z.int()),
  }),
});
export type TahsislerView = z.output<typeof destekTahsisler.output>;

/**
 * `kind` is required, so one call lists sources of one kind; `projectId` may be left out. `total`
 * beside `limit` tells whether pages remain: with a total of 450 and a limit of 200, offsets 0,
 * 200 and 400 cover the list. `projectCode` isn't nullable, so a source without one would break
 * the output.
 */
export const destekTahsisKaynaklari = defineProcedure({
  ...READ,
  name: 'destek.tahsisKaynaklari',
  description: 'Tahsis edilebilecek kaynakları kalan tutarlarıyla, en yenisi önde, sayfa sayfa verir.',
  input: z.object({
    ...companyInput,
    kind: z.enum(ALLOCATION_SOURCE_KINDS),
    projectId: idSchema.optional(),
    search: z.string().trim().max(100).default(''),
    offset: z.int().min(0).default(0),
  }),
  output: z.object({
    sources: z.array(tahsisKaynagiSchema.extend({ projectCode: z.string() })),
    total: z.int(),
    limit: z.int(),
  }),
});

/**
 * The ids use z.ulid with a message of their own instead of idSchema, so an empty choice in a form
 * is answered with what to select. A missing `mode` becomes 'tutar'. `amountMinor` and `percent`
 * are checked separately from `mode`, so a parsed input doesn't prove that the one matching the
 * mode was given.
 */
export const destekTahsisKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'destek.tahsisKaydet',
  description:
    'Bir desteğin gider, varlık, personel-zaman ya da gelirden aldığı payı tutar veya yüzde olarak kaydeder. Kaynağın tutarını aşan tahsisi kabul etmez.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    supportId: z.ulid('Desteği seçin.'),
    sourceKind: z.enum(ALLOCATION_SOURCE_KINDS),
    sourceId: z.ulid('Kaynağı seçin.'),
    mode: z.enum(ALLOCATION_MODES).default('tutar'),
    amountMinor: nullableMinor,
    /** Decimal text with a point: "33.5". */
    percent: optionalText(20),
  }),
  /** `issues`: what the check says of the source now. */
  output: destekTahsisSchema.extend({ issues: z.array(tahsisSorunuSchema) }),
  auditFields: ['companyId', 'id', 'supportId', 'sourceKind', 'sourceId'],
});

/**
 * One procedure serves several record kinds: statusInput builds the input from the list of
 * targets, so a new kind is admitted through DESTEK_STATUS_TARGETS and not here.
 */
export const destekDurumDegistir = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'destek.durumDegistir',
  description:
    'Bir proje ya da destek kaydını arşive alır veya yeniden etkinleştirir; tahsisi süren kaydı arşive almaz.',
  input: statusInput(DESTEK_STATUS_TARGETS),
  /** `impactCount`: the saved calculations that the change has marked. */
  output: z.object({ ok: z.literal(true), impactCount: z.int() }),
  auditFields: ['companyId', 'target', 'id', 'status'],
});

/**
 * The answer is a bare ok, without the impact or its new version. A client that goes on showing
 * the impact has to read destekDestekler again.
 */
export const destekEtkiCoz = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'destek.etkiCoz',
  description: 'Değişen bir desteğin etkilediği hesap için konan işareti, gereği yapılınca kapatır.',
  input: z.object({ ...companyInput, id: idSchema, version: versionSchema, reason: reasonSchema }),
  output: z.object({ ok: z.literal(true) }),
  auditFields: ['companyId', 'id'],
});
