/*
 * Read contracts for the screens of the research deduction, and the list that gathers these with
 * the writing contracts of the sibling files. The results share a heading of date, headline,
 * points of attention and next steps, and extend the siblings' record schemas, so a field added to
 * a record there appears here too. Amounts that can't be told are null or counted apart instead of
 * being shown as zero. The calculation's schema serves both for a fresh result and for the one
 * kept at finalising.
 */
import { z } from 'zod';
import { askedParameterSchema } from '../../../parametre/uses.ts';
import { STAFF_CHECKS } from '../../../tesvik/arge/center.ts';
import { INDICATOR_STATES } from '../../../tesvik/arge/indicators.ts';
import { ORDER_SHARE_STATES } from '../../../tesvik/arge/order.ts';
import {
  ARGE_IND_ACTIVITY_KINDS,
  ARGE_IND_DEDUCTION_KINDS,
  ARGE_IND_EXPENSE_CLASSES,
  ARGE_IND_GRANT_EFFECTS,
  ARGE_IND_GRANT_ELIGIBILITIES,
  ARGE_IND_SEVERITIES,
  ARGE_IND_STAFF_ROLES,
} from '../../../tesvik/arge/records.ts';
import { WORKPLACE_KINDS } from '../../../tesvik/destek/projects.ts';
import { ALLOCATION_SEVERITIES } from '../../../tesvik/destek/supports/allocation.ts';
import { ASGARI_KV_SINIFLARI } from '../../../vergi/minimum-tax-items.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, monthSchema, nullableText } from '../../fields.ts';
import { companyInput, nullableInt, scopeInput } from '../records.ts';
import {
  argeIndDurumDegistir,
  argeIndMerkezKaydet,
  argeIndMerkezOlayKaydet,
  argeIndMerkezPersonelAl,
  argeIndMerkezPersonelKaydet,
  argeIndMerkezSchema,
  argeIndOlaySchema,
  argeIndPersonelSchema,
} from './centers.ts';
import { argeIndGiderSinifiKaydet, argeIndGiderSinifiSchema, argeIndHibeEtkisiKaydet } from './expenses.ts';
import {
  argeIndDonemKaydet,
  argeIndDonemKesinlestir,
  argeIndDonemSchema,
  argeIndGostergeKaydet,
  argeIndGostergeSchema,
} from './periods.ts';
import {
  argeIndProjeBagiKaydet,
  argeIndProjeBagiSchema,
  argeIndSiparisKaydet,
  argeIndSiparisSchema,
} from './projects.ts';

/**
 * Has no `audit` or `periodExempt`, unlike the settings of the writing contracts; don't use it for
 * a contract that changes data.
 */
const READ = { permission: 'read', module: 'tesvik' } as const;

const texts = z.array(z.string());
/**
 * `code` is there for programs to compare and `message` for people to read, so wording can change
 * without breaking a client.
 */
const issue = z.object({ code: z.string(), severity: z.enum(ARGE_IND_SEVERITIES), message: z.string() });
const issues = z.array(issue);
/**
 * Base of the four results below. A field added here becomes required in each of them, in kept
 * calculations as well.
 */
const view = z.object({ asOf: z.string(), headline: z.string(), attention: texts, next: texts });
/**
 * An entry to pick from. It carries `companyId` so that entries of different companies can be told
 * apart in one list.
 */
const choice = z.object({ id: z.string(), companyId: z.string(), name: z.string() });

/**
 * Everything the centres' screen needs in one answer. `assessment` is derived and kept apart from
 * the stored fields, so it isn't sent back with a save. `knownStaff` picks four fields only,
 * because these people have no record at the centre and thus no id there;
 * `argeIndMerkezPersonelAl` is the contract that adds them. On a project, a `classifiedCount` of 3
 * beside an `expenseCount` of 5 leaves two expenses without a class.
 */
export const argeIndMerkezler = defineProcedure({
  ...READ,
  name: 'argeInd.merkezler',
  description:
    'Ar-Ge ve tasarım merkezlerini bugünkü değerlendirmeleriyle, destek projelerini yararlanıcı yolları ve siparişleriyle verir.',
  input: scopeInput,
  output: view.extend({
    centers: z.array(
      argeIndMerkezSchema.extend({
        companyName: z.string(),
        workplaceName: nullableText,
        assessment: z.object({
          usable: z.boolean(),
          fteTotal: figureDtoSchema,
          fteByRole: z.array(z.object({ role: z.enum(ARGE_IND_STAFF_ROLES), fte: figureDtoSchema })),
          requiredStaff: figureDtoSchema,
          staffCheck: z.enum(STAFF_CHECKS),
          issues,
        }),
        staff: z.array(argeIndPersonelSchema),
        events: z.array(argeIndOlaySchema),
        /** People on the research staff's list who aren't in the centre's yet. */
        knownStaff: z.array(
          argeIndPersonelSchema.pick({ personRef: true, staffRole: true, education: true, validFrom: true }),
        ),
        projectCount: z.int(),
      }),
    ),
    projects: z.array(
      z.object({
        projectId: z.string(),
        companyId: z.string(),
        companyName: z.string(),
        code: z.string(),
        title: z.string(),
        phase: z.string(),
        projectVersion: z.int(),
        projectStatus: z.enum(['aktif', 'arsiv']),
        link: argeIndProjeBagiSchema.nullable(),
        centerName: nullableText,
        expenseCount: z.int(),
        classifiedCount: z.int(),
        note: nullableText,
        /** Who may have ordered or carried out the work. */
        parties: z.array(z.object({ id: z.string(), name: z.string() })),
      }),
    ),
    orders: z.array(
      argeIndSiparisSchema.extend({
        projectCode: z.string(),
        label: z.string(),
        shareState: z.enum(ORDER_SHARE_STATES),
        issues,
      }),
    ),
    workplaces: z.array(
      choice.extend({
        kind: z.enum(WORKPLACE_KINDS),
        documentRef: nullableText,
        documentDate: nullableText,
      }),
    ),
  }),
});
/**
 * `z.output` gives the type after parsing, with defaults applied; it follows the schema, so there
 * is no second definition to maintain.
 */
export type ArgeMerkezlerView = z.output<typeof argeIndMerkezler.output>;

/**
 * `effect` can't be null, so a line without a decision still has to carry one of the enum's
 * values, and `effectRef` may then be null. `supportState` separates a settled support from one
 * only applied for.
 */
const grantLine = z.object({
  allocationId: z.string(),
  supportId: z.string(),
  supportLabel: z.string(),
  supportState: z.enum(['kesin', 'basvuru']),
  resolvedMinor: nullableInt,
  effect: z.enum(ARGE_IND_GRANT_EFFECTS),
  effectRef: nullableText,
});

/**
 * Adds a readable label to each parameter that a calculation asked for.
 */
const parameterUses = z.array(askedParameterSchema.extend({ label: z.string() }));

/**
 * Used by both the spending view and the calculation, so the two show the base in the same form.
 * `baseMinor` can't be null; whether a class's amount is complete shows only in `unknownCount`,
 * and a display should show both. `classCode` is null for the group of expenses that have no
 * class.
 */
const baseSummary = z.object({
  kind: z.enum(ARGE_IND_DEDUCTION_KINDS),
  base: figureDtoSchema,
  byClass: z.array(
    z.object({
      classCode: z.enum(ARGE_IND_EXPENSE_CLASSES).nullable(),
      label: z.string(),
      baseMinor: z.int(),
      rowCount: z.int(),
      unknownCount: z.int(),
    }),
  ),
  rowCount: z.int(),
  unknownCount: z.int(),
  hasPendingGrant: z.boolean(),
});

/**
 * The outcome for one indicator. `increase` is null when it can't be given, and `state` and `note`
 * then have to explain why. `unit` is any text here, though the stored record limits it to an
 * enum.
 */
const indicatorResult = z.object({
  code: z.string(),
  label: z.string(),
  unit: z.string(),
  previous: nullableText,
  current: nullableText,
  increase: nullableText,
  state: z.enum(INDICATOR_STATES),
  note: z.string(),
});

/**
 * The request has an `offset` but no page size, so clients can't ask for a different length. With
 * pages of 100, a `total` of 250 is read at offsets 0, 100 and 200.
 */
export const MOST_EXPENSES_AT_ONCE = 100;

/**
 * Year and kind are required; month, project and `onlyOpen` narrow the rows. An offset is only
 * meaningful for one set of filters, so go back to 0 when any of them changes. `baseMinor` is null
 * where the amount can't be told, and `notes` is the place for the reasons. `classRow` and
 * `archivedClass` are separate so that an archived class isn't taken for the one in force.
 */
export const argeIndHarcama = defineProcedure({
  ...READ,
  name: 'argeInd.harcama',
  description:
    'Bir yılın ve indirim kolunun indirime esas harcamasını, giderlerini sayfa sayfa ve dönemleriyle göstergelerini verir.',
  input: z.object({
    ...companyInput,
    year: z.int().min(2000).max(2100),
    kind: z.enum(ARGE_IND_DEDUCTION_KINDS),
    month: monthSchema.optional(),
    projectId: idSchema.optional(),
    /** Only expenses whose amount can't be told yet. */
    onlyOpen: z.boolean().default(false),
    offset: z.int().min(0).default(0),
  }),
  output: view.extend({
    range: z.object({ from: z.string(), to: z.string() }),
    summary: baseSummary,
    /** Of all that match; `rows` holds a page of them. */
    total: z.int(),
    offset: z.int(),
    rows: z.array(
      z.object({
        expenseId: z.string(),
        projectId: z.string(),
        projectCode: z.string(),
        label: z.string(),
        expenseDate: z.string(),
        amountMinor: nullableInt,
        accountingKind: z.enum(['varlik', 'gider']),
        activityKind: z.enum(ARGE_IND_ACTIVITY_KINDS).nullable(),
        baseMinor: nullableInt,
        notes: texts,
        classRow: argeIndGiderSinifiSchema.nullable(),
        /** The last one, where none counts now. */
        archivedClass: argeIndGiderSinifiSchema.nullable(),
        grants: z.array(grantLine),
      }),
    ),
    projects: z.array(z.object({ id: z.string(), code: z.string(), title: z.string() })),
    periods: z.array(argeIndDonemSchema),
    indicators: z.array(argeIndGostergeSchema.extend({ result: indicatorResult })),
  }),
});
/**
 * Includes the heading fields of `view`, since the output extends it.
 */
export type ArgeHarcamaView = z.output<typeof argeIndHarcama.output>;

/**
 * Runs over expenses without a year, unlike `argeIndHarcama`. A row's amounts may be null but the
 * totals may not, so `unknownDifferenceCount` must be read with `baseDifferenceMinor`: a total of
 * 0 with a count of 2 doesn't mean that the grants change nothing. `effectRowId` and its version
 * are null together with a missing decision. `allocationIssues` has its own severities and can't
 * be merged into `issues`.
 */
export const argeIndMutabakat = defineProcedure({
  ...READ,
  name: 'argeInd.mutabakat',
  description:
    'Ar-Ge giderlerine tahsis edilen hibeleri ve bunların indirim tabanında yaptığı farkı gider gider verir.',
  input: z.object({ ...companyInput, projectId: idSchema.optional(), offset: z.int().min(0).default(0) }),
  output: view.extend({
    total: z.int(),
    offset: z.int(),
    rows: z.array(
      z.object({
        expenseId: z.string(),
        projectCode: z.string(),
        label: z.string(),
        grossMinor: nullableInt,
        allocatedMinor: nullableInt,
        remainingMinor: nullableInt,
        eligibility: z.enum(ARGE_IND_GRANT_ELIGIBILITIES),
        baseWithoutGrantMinor: nullableInt,
        baseWithGrantMinor: nullableInt,
        baseDifferenceMinor: nullableInt,
        lines: z.array(
          grantLine.extend({
            effectRowId: nullableText,
            effectRowVersion: nullableInt,
            /** The last decision, where none counts now. */
            archivedEffect: z.object({ id: z.string(), version: z.int() }).nullable(),
          }),
        ),
        issues,
      }),
    ),
    totals: z.object({
      allocatedMinor: z.int(),
      baseDifferenceMinor: z.int(),
      unverifiedLineCount: z.int(),
      unknownDifferenceCount: z.int(),
    }),
    issues,
    /** Expenses that the allocations exceed, or that supports may not share. */
    allocationIssues: z.array(
      z.object({ code: z.string(), severity: z.enum(ALLOCATION_SEVERITIES), message: z.string() }),
    ),
    projects: z.array(z.object({ id: z.string(), code: z.string(), title: z.string() })),
  }),
});
/**
 * The line type inside `rows` comes from `grantLine`, so a change there alters this type and
 * `ArgeHarcamaView` alike.
 */
export type ArgeMutabakatView = z.output<typeof argeIndMutabakat.output>;

/** A period's calculation, as it is shown and as it is kept when the period is finalised. */
export const argeIndSonucSchema = view.extend({
  period: argeIndDonemSchema,
  summary: baseSummary,
  deduction: z.object({
    rate: figureDtoSchema,
    base: figureDtoSchema,
    baseDeduction: figureDtoSchema,
    added: figureDtoSchema,
    entitlement: figureDtoSchema,
    carryIn: figureDtoSchema,
    carryInRevalued: figureDtoSchema,
    available: figureDtoSchema,
    earnings: figureDtoSchema,
    carryOut: figureDtoSchema,
  }),
  totalUsed: figureDtoSchema,
  /** What the centres spent; the next year compares itself with it. */
  centerBase: figureDtoSchema.nullable(),
  priorSpend: figureDtoSchema,
  carryInSource: z.enum(['onceki_donem', 'elle', 'yok']),
  indicators: z.array(indicatorResult),
  taxEffect: z
    .object({
      indirimsizVergi: figureDtoSchema,
      indirimliVergi: figureDtoSchema,
      etki: figureDtoSchema,
      asgariBaglayici: z.boolean(),
      asgariSinif: z.enum(ASGARI_KV_SINIFLARI).nullable(),
      uyarilar: texts,
    })
    .nullable(),
  steps: texts,
  parameters: parameterUses,
});
/**
 * Type of one calculation without the comparison to a kept one; `ArgeHesapView` adds that.
 */
export type ArgeSonucu = z.output<typeof argeIndSonucSchema>;

/**
 * Returns the calculation at the top level and the kept one in `saved`, null if there is none.
 * Both use the same schema, so a new required field is also demanded of results kept earlier; make
 * it nullable or optional, or convert those first. `changedSinceSaved` spares the client from
 * comparing the two itself.
 */
export const argeIndHesap = defineProcedure({
  ...READ,
  name: 'argeInd.hesap',
  description:
    'Bir dönemin indirim hakkını, kullanılan ve devreden tutarı adımlarıyla hesaplar; kesinleşmiş dönemin saklı sonucunu da verir.',
  input: z.object({ ...companyInput, periodId: idSchema }),
  output: argeIndSonucSchema.extend({
    saved: argeIndSonucSchema.nullable(),
    changedSinceSaved: z.boolean(),
  }),
});
/**
 * `saved` has the type `ArgeSonucu` or null, so one component can display either result.
 */
export type ArgeHesapView = z.output<typeof argeIndHesap.output>;

/**
 * The four reading contracts come first, then the twelve that write. `as const` makes this a
 * tuple, which keeps each contract's own name, input and output types; a plain array would merge
 * them into a union. A new contract has to be added by hand, and the list must stay below the
 * contracts defined in this module, as they can't be read before their declarations have run.
 */
export const argeContracts = [
  argeIndMerkezler,
  argeIndHarcama,
  argeIndMutabakat,
  argeIndHesap,
  argeIndMerkezKaydet,
  argeIndMerkezOlayKaydet,
  argeIndMerkezPersonelKaydet,
  argeIndMerkezPersonelAl,
  argeIndProjeBagiKaydet,
  argeIndSiparisKaydet,
  argeIndGiderSinifiKaydet,
  argeIndHibeEtkisiKaydet,
  argeIndDonemKaydet,
  argeIndGostergeKaydet,
  argeIndDonemKesinlestir,
  argeIndDurumDegistir,
] as const;
