// The pre-assessment of a planned investment, and the lists of the decision that its screen shows.
import { z } from 'zod';
import { TECHNOLOGY_CLASSES } from '../../../tesvik/veri/technology-classes.ts';
import { ELIGIBILITY_OUTCOMES } from '../../../tesvik/yatirim/uygunluk/evaluate.ts';
import { eligibilityInputSchema } from '../../../tesvik/yatirim/uygunluk/input.ts';
import { TESVIK_PROGRAMLARI } from '../../../vergi/tesvik-input.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { defineProcedure } from '../../define.ts';
import { nullableText } from '../../fields.ts';

const READ = { permission: 'read', module: 'tesvik' } as const;
const texts = z.array(z.string());
/**
 * One enum serves both the assessed programs and the ranking, so the ranking can't hold a program
 * unknown to the list. It doesn't prove that a ranked program was also assessed.
 */
const program = z.enum(TESVIK_PROGRAMLARI);
const outcome = z.enum(ELIGIBILITY_OUTCOMES);
/**
 * For figures that may be missing altogether, where the reader gets null instead of a figure
 * object.
 */
const figureOrNone = figureDtoSchema.nullable();

/**
 * Plain fields rather than a schema, so that both outputs below can spread them in at their top
 * level. Each parameter carries its basis, start date, status and source, which lets a screen show
 * where a value came from. The unresolved ones are listed apart as texts.
 */
const parameterFields = {
  parameters: z.array(
    z.object({
      code: z.string(),
      name: z.string(),
      value: z.string(),
      basis: z.string(),
      validFrom: z.string(),
      status: z.enum(['ONAYLI', 'DOGRULANMALI', 'PASIF']),
      source: z.enum(['defter', 'varsayilan']),
    }),
  ),
  unresolvedParameters: texts,
};

/**
 * Needs no filter, but the input is still an object: a caller sends {} and not undefined. The
 * earthquake flag is set for each province, while the last application date and whether it has
 * expired are given once for all of them. Gaps in the district lists come separately in ek5Gaps,
 * so an empty ek5Districts should be read together with them.
 */
export const tesvikReference = defineProcedure({
  ...READ,
  name: 'tesvik.reference',
  description:
    'Teşvik Kararının il, ilçe, konu ve teknoloji listelerini dayanaklarıyla ve bugünkü yasal parametrelerle verir.',
  input: z.object({}),
  output: z.object({
    asOf: z.string(),
    provinces: z.array(
      z.object({ name: z.string(), region: z.int(), ek5Districts: texts, earthquake: z.boolean() }),
    ),
    priorityTopics: z.array(z.object({ clause: z.string(), title: z.string(), conditionNote: z.string() })),
    technologyRules: z.array(
      z.object({ code: z.string(), class: z.enum(TECHNOLOGY_CLASSES), note: z.string() }),
    ),
    earthquake: z.object({ lastApplicationDate: z.string(), note: z.string(), expired: z.boolean() }),
    ek5Gaps: z.array(z.object({ province: z.string(), note: z.string() })),
    links: z.array(z.object({ title: z.string(), url: z.string() })),
    sources: z.array(
      z.object({
        code: z.string(),
        title: z.string(),
        basis: z.string(),
        validFrom: z.string(),
        validTo: nullableText,
        source: z.string(),
        packageVersion: z.string(),
        status: z.string(),
      }),
    ),
    ...parameterFields,
  }),
});
/**
 * Taken from the contract's output, so the screen's type follows the schema without a second
 * definition.
 */
export type TesvikReference = z.output<typeof tesvikReference.output>;

/**
 * Needs just the read permission, as it stores nothing. Several results have a third state that
 * readers must keep apart from a no: minimumInvestment.met is true, false or null, and region,
 * taxRates and a program's usage may be null as well. Code such as "if (!met)" would show an
 * undecided minimum as one that was missed. Reasons and missing conditions are separate lists for
 * each program, and warnings that concern the whole investment are outside the programs.
 */
export const tesvikEligibility = defineProcedure({
  ...READ,
  name: 'tesvik.eligibility',
  description: 'Planlanan yatırımı beş teşvik programına göre değerlendirir; hiçbir kayıt oluşturmaz.',
  input: eligibilityInputSchema,
  output: z.object({
    asOf: z.string(),
    overall: outcome,
    region: z.int().nullable(),
    programs: z.array(
      z.object({
        program,
        name: z.string(),
        outcome,
        reasons: texts,
        missingConditions: texts,
        contributionRate: figureDtoSchema,
        contribution: figureDtoSchema,
        taxReductionAllowed: z.boolean(),
        taxReductionBlock: nullableText,
        supports: texts,
        score: z.int(),
        usage: z
          .object({
            annualNormalTax: figureDtoSchema,
            annualReducedTax: figureDtoSchema,
            annualSaving: figureDtoSchema,
            periodsToExhaust: figureDtoSchema,
            warning: nullableText,
          })
          .nullable(),
        presentValue: figureOrNone,
        nominalSaving: figureOrNone,
        usageYears: figureOrNone,
        schedule: z.array(z.object({ period: z.int(), use: z.string(), presentValue: z.string() })),
      }),
    ),
    ranking: z.array(program),
    minimumInvestment: z.object({
      required: figureDtoSchema,
      entered: figureDtoSchema,
      met: z.boolean().nullable(),
    }),
    taxRates: z
      .object({ normal: figureDtoSchema, reduced: figureDtoSchema, reduction: figureDtoSchema })
      .nullable(),
    commonWarnings: texts,
    spendingWarnings: texts,
    derivationNotes: texts,
    earthquakeNote: nullableText,
    notes: texts,
    disclaimer: z.string(),
    ...parameterFields,
  }),
});
export type TesvikEligibility = z.output<typeof tesvikEligibility.output>;

/**
 * Both entries are reads; this list has no call that writes.
 */
export const tesvikUygunlukContracts = [tesvikReference, tesvikEligibility] as const;
