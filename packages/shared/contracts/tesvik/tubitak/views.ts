/*
 * Defines what the screens read about TÜBİTAK files, and gathers the contracts of the whole area
 * into one list. The list call returns one card for each file, and the detail call returns the
 * same card with everything that hangs on the file, built from the schemas that the save calls
 * also answer with. A change to one of those record schemas therefore reaches both the saving and
 * the reading side. Two more calls carry the file's results elsewhere: its expected payments into
 * the cash plan and its present state into the support record.
 */
import { z } from 'zod';
import { RATE_ORIGINS } from '../../../tesvik/dosya/rate.ts';
import { TIER_STATUSES } from '../../../tesvik/dosya/tier.ts';
import { TKD_AMOUNT_KINDS } from '../../../tesvik/tubitak/amounts.ts';
import { TKD_ISSUE_SEVERITIES } from '../../../tesvik/tubitak/line-issues.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText } from '../../fields.ts';
import {
  cashPlanSchema,
  PLAN_TRANSFER,
  programBaglamiSchema,
  syncedSupportSchema,
} from '../dosya/shared-parts.ts';
import { companyInput, nullableInt, SUPPORT_WRITE, scopeInput } from '../records.ts';
import { tkdDosyaKaydet, tkdDosyaSchema, tkdOranDondur } from './files.ts';
import {
  tkdButceKaydet,
  tkdButceSchema,
  tkdDonemKaydet,
  tkdDonemSchema,
  tkdDurumDegistir,
  tkdOdemeKaydet,
  tkdOdemeSchema,
  tkdTalepKaydet,
  tkdTalepSatiriKaydet,
  tkdTalepSatiriSchema,
  tkdTalepSchema,
  tkdTaslakHazirla,
} from './records.ts';

/**
 * The literal types are kept by "as const"; without it both values would widen to plain strings
 * when spread into a contract.
 */
const READ = { permission: 'read', module: 'tesvik' } as const;
const texts = z.array(z.string());

/**
 * Extends the stored file with names, counts and the rate in use, which spares the list a second
 * call for each file. rateOrigin is required while rateText may be null, so a card can have an
 * origin without a rate to show.
 */
export const tkdKartSchema = tkdDosyaSchema.extend({
  companyName: z.string(),
  projectCode: z.string(),
  projectTitle: z.string(),
  programCode: nullableText,
  programName: nullableText,
  callTitle: nullableText,
  rateOrigin: z.enum(RATE_ORIGINS),
  rateText: nullableText,
  attentionCount: z.int(),
  claimCount: z.int(),
  openClaimCount: z.int(),
});
export type TkdKart = z.output<typeof tkdKartSchema>;

/**
 * Besides the files it returns the projects for which one can be opened, so the screen can offer a
 * new file from this answer alone.
 */
export const tkdDosyalar = defineProcedure({
  ...READ,
  name: 'tkd.dosyalar',
  description:
    'TÜBİTAK dosyalarını bugünkü durumlarıyla, dikkat isteyen noktalarla ve dosya açılabilecek projelerle verir.',
  input: scopeInput,
  output: z.object({
    asOf: z.string(),
    headline: z.string(),
    attention: texts,
    next: texts,
    files: z.array(tkdKartSchema),
    availableProjects: z.array(
      z.object({ id: z.string(), companyId: z.string(), code: z.string(), title: z.string() }),
    ),
  }),
});
export type TkdDosyalarView = z.output<typeof tkdDosyalar.output>;

const prior = z.object({ id: z.string(), label: z.string() });
/**
 * An earlier support that was left out or couldn't be judged has to say why; one that was counted
 * needs no reason and uses the shorter form.
 */
const judgedPrior = prior.extend({ reason: z.string() });

/**
 * The file's rate is a block that is present in every answer, while the tier and the program may
 * be null, so readers must handle a file without either. Each claim carries its lines and a flat
 * list of issues, which point to a line by lineId; match them by that id and not by position.
 * Several issues may name the same line.
 */
export const tkdDosyaDetay = defineProcedure({
  ...READ,
  name: 'tkd.dosyaDetay',
  description:
    'Bir TÜBİTAK dosyasını oranı, bütçesi, dönemleri, talepleri, ödemeleri, nakit etkisi ve sekiz tutarıyla verir.',
  input: z.object({ ...companyInput, fileId: idSchema }),
  output: z.object({
    asOf: z.string(),
    file: tkdKartSchema,
    program: programBaglamiSchema.nullable(),
    tier: z
      .object({
        status: z.enum(TIER_STATUSES),
        reason: nullableText,
        ordinal: nullableInt,
        ordinalRange: z.object({ min: z.int(), max: z.int() }).nullable(),
        rate: figureDtoSchema,
        cap: figureDtoSchema,
        counted: z.array(prior),
        skipped: z.array(judgedPrior),
        unknown: z.array(judgedPrior),
        ruleLabel: nullableText,
      })
      .nullable(),
    rate: z.object({
      origin: z.enum(RATE_ORIGINS),
      originLabel: z.string(),
      rateText: nullableText,
      capMinor: nullableInt,
      note: z.string(),
    }),
    expectedSupport: figureDtoSchema,
    budget: z.array(tkdButceSchema),
    periods: z.array(tkdDonemSchema),
    claims: z.array(
      tkdTalepSchema.extend({
        lines: z.array(tkdTalepSatiriSchema),
        issues: z.array(
          z.object({
            lineId: z.string(),
            severity: z.enum(TKD_ISSUE_SEVERITIES),
            code: z.string(),
            message: z.string(),
          }),
        ),
        unpaidMinor: nullableInt,
      }),
    ),
    payments: z.array(tkdOdemeSchema),
    amounts: z.array(
      z.object({
        kind: z.enum(TKD_AMOUNT_KINDS),
        label: z.string(),
        meaning: z.string(),
        figure: figureDtoSchema,
      }),
    ),
    refundedMinor: nullableInt,
    amountWarnings: texts,
    cash: cashPlanSchema.extend({
      delays: z.array(
        z.object({ paymentId: z.string(), label: z.string(), dueOn: z.string(), daysLate: z.int() }),
      ),
      advanceBalanceMinor: nullableInt,
      /** Of it, what wasn't paid back either. */
      openAdvanceMinor: nullableInt,
    }),
    gaps: texts,
    attention: texts,
    next: texts,
    /** Of the project; a claim's lines name them. */
    expenses: z.array(z.object({ id: z.string(), label: z.string(), amountMinor: nullableInt })),
  }),
});
export type TkdDetay = z.output<typeof tkdDosyaDetay.output>;

/**
 * Names no input or output of its own: whatever else the contract needs comes from PLAN_TRANSFER,
 * so a change there changes this call too.
 */
export const tkdNakitPlaninaAktar = defineProcedure({
  ...PLAN_TRANSFER,
  name: 'tkd.nakitPlaninaAktar',
  description:
    'Dosyanın beklenen ödemelerini nakit planına ekler. Her ödeme bir kez eklenir; eklenmeyenin nedeni söylenir.',
});

/**
 * Creates the support record or brings it up to date, so the same call serves the first time and
 * later ones. Beyond the shared result it returns impactCount, the number for the affected
 * calculations.
 */
export const tkdDestekKaydiEsitle = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'tkd.destekKaydiEsitle',
  description:
    'Dosyanın destek kaydını oluşturur ya da dosyanın bugünkü durumuna getirir; etkilenen hesapları işaretler.',
  input: z.object({ ...companyInput, fileId: idSchema }),
  output: syncedSupportSchema.extend({ impactCount: z.int() }),
  auditFields: ['companyId', 'fileId'],
});

/**
 * Holds every procedure of the area, those imported from the two other contract modules included.
 * A new one has to be added by hand. "as const" makes it a tuple, so each entry keeps its own
 * input and output types instead of merging into one union.
 */
export const tkdContracts = [
  tkdDosyalar,
  tkdDosyaDetay,
  tkdDosyaKaydet,
  tkdOranDondur,
  tkdButceKaydet,
  tkdDonemKaydet,
  tkdTaslakHazirla,
  tkdTalepKaydet,
  tkdTalepSatiriKaydet,
  tkdOdemeKaydet,
  tkdNakitPlaninaAktar,
  tkdDestekKaydiEsitle,
  tkdDurumDegistir,
] as const;
