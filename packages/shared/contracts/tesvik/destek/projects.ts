// Support projects with their workplaces, parties and work packages.
import { z } from 'zod';
import { PARTY_ROLES, PROJECT_PHASES, WORKPLACE_KINDS } from '../../../tesvik/destek/projects.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, optionalDate, optionalText } from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  companyInput,
  idOrNull,
  nullableInt,
  SUPPORT_WRITE,
  scopeInput,
  supportRecordSchema,
  updateFields,
} from '../records.ts';
import { destekGelirSchema, destekGiderSchema, destekZamanSchema } from './entries.ts';
import { destekDestekSchema } from './supports.ts';

/**
 * Base for the four record schemas below, from workplaces to work packages. The company's id is a
 * plain required string, so a record that lacks it fails the output schema.
 */
const ofCompany = supportRecordSchema.extend({ companyId: z.string() });

/**
 * The two validity dates are separate nullable texts, and nothing in this output schema compares
 * them. Their order is tested once, when `destekIsyeriKaydet` parses its input.
 */
export const destekIsyeriSchema = ofCompany.extend({
  name: z.string(),
  kind: z.enum(WORKPLACE_KINDS),
  zoneName: nullableText,
  documentRef: nullableText,
  documentDate: nullableText,
  validFrom: nullableText,
  validTo: nullableText,
});

/**
 * Five nullable references stand on the project itself, so a draft can exist before its workplace,
 * certificate, programme, version or call is chosen. `accepted` is a field of its own beside
 * `phase`, and the save below lists `phase` but not `accepted` among its inputs. A reader should
 * take acceptance from the flag and not work it out from an approval number.
 */
export const destekProjeSchema = ofCompany.extend({
  workplaceId: nullableText,
  certificateId: nullableText,
  programId: nullableText,
  versionId: nullableText,
  callId: nullableText,
  code: z.string(),
  title: z.string(),
  phase: z.enum(PROJECT_PHASES),
  startDate: nullableText,
  endDate: nullableText,
  approvalRef: nullableText,
  approvalDate: nullableText,
  zoneName: nullableText,
  documentRef: nullableText,
  budgetMinor: nullableInt,
  /** To have applied is not to be accepted. */
  accepted: z.boolean(),
});
/**
 * Inferred from the schema, so a field added or made nullable above changes this type too, and
 * code that no longer fits stops compiling.
 */
export type DestekProje = z.output<typeof destekProjeSchema>;

/**
 * `isOwn` stands apart from `role`: the company can hold any role in the project, so the role
 * alone doesn't tell whether the party is the company.
 */
export const destekTarafSchema = ofCompany.extend({
  projectId: z.string(),
  name: z.string(),
  role: z.enum(PARTY_ROLES),
  isOwn: z.boolean(),
});
export type DestekTaraf = z.output<typeof destekTarafSchema>;

/**
 * A package has its own nullable budget and dates. Nothing here ties them to those of the project,
 * so the sum of the package budgets can differ from the project's `budgetMinor`.
 */
export const destekIsPaketiSchema = ofCompany.extend({
  projectId: z.string(),
  code: z.string(),
  title: z.string(),
  startDate: nullableText,
  endDate: nullableText,
  budgetMinor: nullableInt,
});
export type DestekIsPaketi = z.output<typeof destekIsPaketiSchema>;

/** A project with the names behind its references and what its active records come to. */
export const destekProjeKartiSchema = destekProjeSchema.extend({
  companyName: z.string(),
  workplaceName: nullableText,
  certificateNo: nullableText,
  programCode: nullableText,
  programName: nullableText,
  callTitle: nullableText,
  /** Expenses and assets without staff time. */
  expenses: figureDtoSchema,
  timeCost: figureDtoSchema,
  minutes: z.int(),
  revenues: figureDtoSchema,
  /** Of the budget, after expenses and staff time. */
  remaining: figureDtoSchema,
  supportCount: z.int(),
  attention: z.array(z.string()),
});
export type DestekProjeKarti = z.output<typeof destekProjeKartiSchema>;

/**
 * `as const` keeps 'read' and 'tesvik' as literal types. Without it both would widen to `string`
 * once the object is spread into a procedure.
 */
const READ = { permission: 'read', module: 'tesvik' } as const;

/**
 * Workplaces come as a list of their own and not inside the projects, so one to which no project
 * points can still be shown. A project refers to its workplace by `workplaceId`, and its card
 * repeats the name so that a reader needs no lookup.
 */
export const destekProjeler = defineProcedure({
  ...READ,
  name: 'destek.projeler',
  description: 'Destek projelerini bütçe ve harcamalarıyla, şirketin işyerleriyle birlikte verir.',
  input: scopeInput,
  output: z.object({
    asOf: z.string(),
    headline: z.string(),
    attention: z.array(z.string()),
    next: z.array(z.string()),
    workplaces: z.array(destekIsyeriSchema.extend({ companyName: z.string() })),
    projects: z.array(destekProjeKartiSchema),
  }),
});
/**
 * Read from the procedure and not from a named schema, because the output object is written
 * inline. It works only while `defineProcedure` keeps the exact type of `output`.
 */
export type ProjelerView = z.output<typeof destekProjeler.output>;

/**
 * The three paged lists hold a first page, so totals must come from `counts` and from the figures
 * on the project card, not from the lists. With 50 times in the list and `counts.times` at 120, 70
 * more are still to be fetched. Parties, packages and supports have no such count. Archived
 * records are asked for explicitly, as `includeArchived` becomes false when left out.
 */
export const destekProjeAyrinti = defineProcedure({
  ...READ,
  name: 'destek.projeAyrinti',
  description:
    'Bir destek projesini taraflarıyla, iş paketleriyle, destekleriyle; zaman, gider ve gelir kayıtlarının ilk sayfasıyla verir.',
  input: z.object({
    ...companyInput,
    projectId: idSchema,
    includeArchived: z.boolean().default(false),
  }),
  output: z.object({
    project: destekProjeKartiSchema,
    parties: z.array(destekTarafSchema),
    packages: z.array(destekIsPaketiSchema),
    times: z.array(destekZamanSchema),
    expenses: z.array(destekGiderSchema),
    revenues: z.array(destekGelirSchema),
    supports: z.array(destekDestekSchema),
    /** How many there are of the paged records. */
    counts: z.object({ times: z.int(), expenses: z.int(), revenues: z.int() }),
  }),
});
export type ProjeAyrinti = z.output<typeof destekProjeAyrinti.output>;

/**
 * Compares the dates as text, which agrees with the calendar only while both have the same
 * fixed-width form with the year first. '2025-03-09' < '2025-03-10' is true, so that end is too
 * early for that start. Equal dates give false, which allows a period of one day, and a null on
 * either side gives false, which allows an open end.
 */
const endsBeforeStart = (start: string | null, end: string | null) =>
  start !== null && end !== null && end < start;

/**
 * The default is filled in during parsing, so an input without `kind` can't be told from one that
 * chose 'sube'. A caller that edits a workplace of another kind has to send that kind again. The
 * name is trimmed before its length is measured, so one made of spaces fails as empty.
 */
export const destekIsyeriKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'destek.isyeriKaydet',
  description:
    'Şirketin bir işyerini ya da şubesini ekler veya günceller; bölge, merkez ve belge bilgisi bu kayıtta durur.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      name: z.string().trim().min(1, 'İşyeri adını yazın.').max(200),
      kind: z.enum(WORKPLACE_KINDS).default('sube'),
      zoneName: optionalText(200),
      documentRef: optionalText(120),
      documentDate: optionalDate,
      validFrom: optionalDate,
      validTo: optionalDate,
    })
    .superRefine(({ validFrom, validTo }, issues) => {
      // Runs on the parsed object, after the optional dates have taken their final form. The issue
      // is put on the end date, the field that the message speaks of.
      if (endsBeforeStart(validFrom, validTo))
        issueAt(issues, ['validTo'], 'Geçerlilik bitişi başlangıçtan önce olamaz.');
    }),
  output: destekIsyeriSchema,
  auditFields: ['companyId', 'id', 'kind'],
});

/**
 * The schema compares only the two project dates. The conditions on an open call and on the
 * approval number and date, which the description names, are not tested by this parse, so a parsed
 * input is no proof of them. As with the workplace, a missing `phase` parses to its default,
 * 'taslak', also when an id is sent.
 */
export const destekProjeKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'destek.projeKaydet',
  description:
    'Destek projesini ekler ya da günceller. Yeni başvuru yalnız açık çağrıya kaydedilir; kabul edilmiş aşama onay numarası ve tarihi ister.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      workplaceId: idOrNull,
      certificateId: idOrNull,
      programId: idOrNull,
      versionId: idOrNull,
      callId: idOrNull,
      code: z.string().trim().min(1, 'Proje kodunu yazın.').max(60),
      title: z.string().trim().min(2, 'Proje adını yazın.').max(300),
      phase: z.enum(PROJECT_PHASES).default('taslak'),
      startDate: optionalDate,
      endDate: optionalDate,
      approvalRef: optionalText(120),
      approvalDate: optionalDate,
      zoneName: optionalText(200),
      documentRef: optionalText(200),
      budgetMinor: nullableMinor,
    })
    .superRefine(({ startDate, endDate }, issues) => {
      // A start of '2025-05-01' with an end of '2025-04-30' is refused here. `approvalDate` takes
      // no part, so an approval before the start or after the end passes.
      if (endsBeforeStart(startDate, endDate))
        issueAt(issues, ['endDate'], 'Proje bitişi başlangıçtan önce olamaz.');
    }),
  output: destekProjeSchema,
  auditFields: ['companyId', 'id', 'code', 'phase'],
});

/**
 * A plain object of fields and not a schema, so that the party and package inputs can spread it
 * beside their own fields. Both then ask for the company as well as the project.
 */
const ofProject = { ...companyInput, projectId: idSchema, ...updateFields };

/**
 * `role` has no default, so each save must state it, while a missing `isOwn` means another party.
 * `auditFields` lists the ids and the role but not the party's name.
 */
export const destekTarafKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'destek.tarafKaydet',
  description: 'Bir projenin tarafını ve projedeki rolünü ekler ya da günceller.',
  input: z.object({
    ...ofProject,
    name: z.string().trim().min(1, 'Taraf adını yazın.').max(200),
    role: z.enum(PARTY_ROLES),
    /** The company itself. */
    isOwn: z.boolean().default(false),
  }),
  output: destekTarafSchema,
  auditFields: ['companyId', 'projectId', 'id', 'role'],
});

/**
 * That a code occurs once in its project can't be seen from a single input, so this schema checks
 * only its length. Whoever handles the save needs the project's other packages for that rule.
 */
export const destekIsPaketiKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'destek.isPaketiKaydet',
  description: 'Bir projenin iş paketini ekler ya da günceller; kod projede tektir.',
  input: z
    .object({
      ...ofProject,
      code: z.string().trim().min(1, 'İş paketi kodunu yazın.').max(60),
      title: z.string().trim().min(1, 'İş paketi adını yazın.').max(300),
      startDate: optionalDate,
      endDate: optionalDate,
      budgetMinor: nullableMinor,
    })
    .superRefine(({ startDate, endDate }, issues) => {
      // Compares the package's dates with each other only. A package that runs past the end of its
      // project passes this check.
      if (endsBeforeStart(startDate, endDate))
        issueAt(issues, ['endDate'], 'İş paketinin bitişi başlangıcından önce olamaz.');
    }),
  output: destekIsPaketiSchema,
  auditFields: ['companyId', 'projectId', 'id', 'code'],
});
