/*
 * Declares the three read procedures of the technokent screens and gathers all its contracts in
 * one list. The project view shows registrations with one year's revenue and expense lines, the
 * exemption view shows a calculation file with its results, and the report view shows templates,
 * reports and one selected report. Each output extends the same base of date, headline and hints.
 * The records inside are the schemas the saves return, so a change to one of those also changes
 * these views.
 */
import { z } from 'zod';
import { parameterUseSummarySchema } from '../../../parametre/uses.ts';
import { EXPENSE_KINDS, REVENUE_KINDS } from '../../../tesvik/destek/projects.ts';
import { TGB_COST_CLASSES } from '../../../tesvik/teknokent/records.ts';
import { PERIOD_RELATIONS } from '../../../tesvik/teknokent/window.ts';
import { TGB_DUE_STATES } from '../../../tesvik/teknokent/zone-report.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, optionalDate } from '../../fields.ts';
import { companyInput, nullableInt, scopeInput } from '../records.ts';
import {
  teknokentGelirDegerlendir,
  teknokentGiderAtfet,
  teknokentHavuzKaydet,
  teknokentHesapKaydet,
  tgbAtifSchema,
  tgbDegerlendirmeSchema,
  tgbHavuzSchema,
  tgbHesapSchema,
  tgbKapsamSonucuSchema,
} from './calculations.ts';
import {
  teknokentDurumDegistir,
  teknokentFaaliyetKaydet,
  teknokentFikriHakKaydet,
  teknokentKabulKaydet,
  teknokentOlayEkle,
  tgbFaaliyetSchema,
  tgbFikriHakSchema,
  tgbKayitSchema,
  tgbOlaySchema,
} from './projects.ts';
import {
  teknokentRaporOlay,
  teknokentRaporOlustur,
  teknokentRaporTaslak,
  teknokentSablonKaydet,
  teknokentTaslakIndir,
  tgbRaporOlayiSchema,
  tgbRaporSchema,
  tgbSablonSchema,
  tgbTaslakSchema,
} from './reports.ts';

/**
 * Reads carry neither audit nor periodExempt, which belong to the saves.
 */
const READ = { permission: 'read', module: 'tesvik' } as const;

const texts = z.array(z.string());
/**
 * The common head of each view; extend adds the view's own fields to a copy and leaves this one as
 * it is.
 */
const view = z.object({ asOf: z.string(), headline: z.string(), attention: texts, next: texts });

/**
 * The input has offsets but no page size, so the caller cannot choose one. At this size 250 lines
 * are reached with offsets 0, 100 and 200.
 */
export const MOST_TGB_LINES_AT_ONCE = 100;

/**
 * What a revenue and an expense line have in common. relation places the line against the
 * project's period, and a null amount is an unknown one, not zero.
 */
const line = z.object({
  companyId: z.string(),
  projectId: z.string(),
  projectCode: z.string(),
  label: z.string(),
  amountMinor: nullableInt,
  relation: z.enum(PERIOD_RELATIONS),
});
/**
 * Spread into both lists. The offset is given back so that a client can tell which part of total
 * it holds.
 */
const page = { total: z.int(), undecided: z.int(), offset: z.int() };
/**
 * The input side of paging: negative offsets are refused, and without one the list starts at its
 * first line.
 */
const offset = z.int().min(0).default(0);

/**
 * Revenues and expenses page separately, so moving through one list leaves the other in place.
 * year is optional in the input but required in the output, which tells the caller which year was
 * used when none was asked for. assessment, result and attribution are null on lines that have no
 * decision yet, and a client must handle that. An intellectual property right gains ratio and
 * ratioNote here, which its save does not return.
 */
export const teknokentProjeler = defineProcedure({
  ...READ,
  name: 'teknokent.projeler',
  description:
    'Bölgeye kayıtlı projeleri olayları, onaylı faaliyetleri ve fikrî haklarıyla; bir yılın gelir ve giderlerini istisna kararlarıyla verir.',
  input: scopeInput.extend({
    /** Of the lines; the current year without it. */
    year: z.int().min(2000).max(2100).optional(),
    projectId: idSchema.optional(),
    /** Only lines about which nothing was decided. */
    onlyOpen: z.boolean().default(false),
    revenueOffset: offset,
    expenseOffset: offset,
  }),
  output: view.extend({
    year: z.int(),
    projects: z.array(
      z.object({
        registration: tgbKayitSchema,
        companyName: z.string(),
        code: z.string(),
        title: z.string(),
        workplaceName: nullableText,
        window: z.object({ from: nullableText, to: nullableText }),
        events: z.array(tgbOlaySchema),
        activities: z.array(tgbFaaliyetSchema),
        ipRights: z.array(tgbFikriHakSchema.extend({ ratio: nullableText, ratioNote: nullableText })),
      }),
    ),
    /** Active projects without an active registration. */
    unregistered: z.array(
      z.object({
        id: z.string(),
        companyId: z.string(),
        code: z.string(),
        title: z.string(),
        zoneName: nullableText,
      }),
    ),
    workplaces: z.array(z.object({ id: z.string(), companyId: z.string(), name: z.string() })),
    revenues: z.object({
      ...page,
      rows: z.array(
        line.extend({
          revenueId: z.string(),
          revenueDate: z.string(),
          kind: z.enum(REVENUE_KINDS),
          assessment: tgbDegerlendirmeSchema.nullable(),
          result: tgbKapsamSonucuSchema.nullable(),
        }),
      ),
    }),
    expenses: z.object({
      ...page,
      rows: z.array(
        line.extend({
          expenseId: z.string(),
          expenseDate: z.string(),
          kind: z.enum(EXPENSE_KINDS),
          attribution: tgbAtifSchema.nullable(),
        }),
      ),
    }),
  }),
});
/**
 * Taken from the output schema, so screens that use this type stop compiling when a field they
 * read is removed or renamed.
 */
export type TeknokentProjelerView = z.output<typeof teknokentProjeler.output>;

/**
 * calculationId picks a file directly; without it the latest period counts, and endedBy limits
 * that to periods finished by the given day. With files ending 2024-12-31 and 2025-12-31, an
 * endedBy of 2025-06-30 leads to the first. file, exemption and taxEffect are nullable one by one,
 * so a client must not conclude from one that another is there. In costs, each class splits its
 * amount into exemptMinor and taxableMinor, which are whole numbers and never null. Open points
 * and steps are plain text meant for showing, not for parsing.
 */
export const teknokentIstisna = defineProcedure({
  ...READ,
  name: 'teknokent.istisna',
  description:
    'Bir hesap dosyasının istisna kazancını ve vergi etkisini adımlarıyla hesaplar; dosya seçilmezse son dönemin, gün verilirse o güne kadar biten son dönemin dosyasını alır.',
  input: z.object({
    ...companyInput,
    calculationId: idSchema.optional(),
    endedBy: optionalDate,
    includeArchived: z.boolean().default(false),
  }),
  output: view.extend({
    files: z.array(tgbHesapSchema),
    file: tgbHesapSchema.nullable(),
    poolLines: z.array(tgbHavuzSchema),
    exemption: z
      .object({
        exemptIncome: figureDtoSchema,
        revenue: figureDtoSchema,
        directCosts: figureDtoSchema,
        sharedCosts: figureDtoSchema,
        earnings: figureDtoSchema,
        notQualified: figureDtoSchema,
        costs: z.array(
          z.object({
            costClass: z.enum(TGB_COST_CLASSES),
            lineCount: z.int(),
            exemptMinor: z.int(),
            taxableMinor: z.int(),
          }),
        ),
        open: texts,
        steps: texts,
        parameters: parameterUseSummarySchema,
      })
      .nullable(),
    taxEffect: z
      .object({
        normalTax: figureDtoSchema,
        exemptTax: figureDtoSchema,
        effect: figureDtoSchema,
        minimumBinding: z.boolean(),
        warnings: texts,
        normalSteps: texts,
        exemptSteps: texts,
        parameters: parameterUseSummarySchema,
      })
      .nullable(),
  }),
});
export type TeknokentIstisnaView = z.output<typeof teknokentIstisna.output>;

/**
 * The lists come with each call, while reportId only decides whether selected is filled. Drafts
 * can be large tables, so they appear under selected and not on every row; there draft is still
 * null for a report that has none. dueState and draftOutdated are added to the stored report by
 * the view and are not part of what the saves return.
 */
export const teknokentRaporlar = defineProcedure({
  ...READ,
  name: 'teknokent.raporlar',
  description:
    'Bölge raporlarının şablonlarını, kayıtlarını ve son günlerini; seçilen raporun portal kayıtlarını ve saklı taslağını verir.',
  input: scopeInput.extend({ reportId: idSchema.optional() }),
  output: view.extend({
    templates: z.array(tgbSablonSchema),
    reports: z.array(
      tgbRaporSchema.extend({
        companyName: z.string(),
        templateName: z.string(),
        zoneName: z.string(),
        dueState: z.enum(TGB_DUE_STATES),
        /** Why a draft that waits to be sent must be made anew. */
        draftOutdated: nullableText,
      }),
    ),
    selected: z
      .object({
        reportId: z.string(),
        events: z.array(tgbRaporOlayiSchema),
        draft: tgbTaslakSchema.nullable(),
      })
      .nullable(),
  }),
});
export type TeknokentRaporlarView = z.output<typeof teknokentRaporlar.output>;

/**
 * The const assertion keeps this a tuple of exact types, so each contract retains its own name,
 * input and output instead of merging into one general type. A new technokent procedure has to be
 * added here to be part of the list.
 */
export const teknokentContracts = [
  teknokentProjeler,
  teknokentIstisna,
  teknokentRaporlar,
  teknokentKabulKaydet,
  teknokentOlayEkle,
  teknokentFaaliyetKaydet,
  teknokentFikriHakKaydet,
  teknokentGelirDegerlendir,
  teknokentGiderAtfet,
  teknokentHesapKaydet,
  teknokentHavuzKaydet,
  teknokentSablonKaydet,
  teknokentRaporOlustur,
  teknokentRaporTaslak,
  teknokentTaslakIndir,
  teknokentRaporOlay,
  teknokentDurumDegistir,
] as const;
