/*
 * Describes how KOSGEB files are shown: a list of cards, and a detail view that puts the
 * assessment, credits, support lines, totals and cash plan around the same card. Two further
 * writes act on saved support lines, one carrying amounts to the cash plan and one bringing a
 * linked support record up to date. The stored shapes come from the record contracts and are
 * wrapped here with derived values. The closing array joins the procedures of both.
 */
import { z } from 'zod';
import { CRITERION_KINDS, SUPPORT_KINDS } from '../../../tesvik/destek/catalogue.ts';
import { CRITERIA_OUTCOMES, CRITERION_RESULTS } from '../../../tesvik/destek/program/criteria.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText } from '../../fields.ts';
import {
  cashPlanSchema,
  PLAN_TRANSFER,
  programBaglamiSchema,
  syncedSupportSchema,
} from '../dosya/shared-parts.ts';
import { companyInput, SUPPORT_WRITE, scopeInput } from '../records.ts';
import {
  kosDestekSatiriKaydet,
  kosDosyaKaydet,
  kosDosyaSchema,
  kosDurumDegistir,
  kosKrediKaydet,
  kosKrediSchema,
  kosSatirSchema,
} from './records.ts';

const READ = { permission: 'read', module: 'tesvik' } as const;
const texts = z.array(z.string());

/**
 * Builds on the stored file, so a field added to kosDosyaSchema appears in the list and in the
 * detail view alike, and both have to supply it.
 */
export const kosKartSchema = kosDosyaSchema.extend({
  companyName: z.string(),
  programCode: nullableText,
  programName: nullableText,
  callTitle: nullableText,
  assessment: z.enum(CRITERIA_OUTCOMES),
  attentionCount: z.int(),
  /** Lines of which money is still to come or to go back. */
  openLineCount: z.int(),
});
export type KosKart = z.output<typeof kosKartSchema>;

export const kosDosyalar = defineProcedure({
  ...READ,
  name: 'kos.dosyalar',
  description: 'KOSGEB dosyalarını aşamaları ve dikkat isteyen noktalarıyla verir.',
  input: scopeInput,
  output: z.object({
    asOf: z.string(),
    headline: z.string(),
    attention: texts,
    next: texts,
    files: z.array(kosKartSchema),
  }),
});
export type KosDosyalarView = z.output<typeof kosDosyalar.output>;

/**
 * One judged condition: `kind` says which sort it is, `status` how it came out. The overall
 * outcome in the detail view uses a different list, CRITERIA_OUTCOMES.
 */
const criterion = z.object({
  id: z.string(),
  kind: z.enum(CRITERION_KINDS),
  label: z.string(),
  sourceRef: nullableText,
  status: z.enum(CRITERION_RESULTS),
  message: z.string(),
});

/**
 * Stored records stay nested under `credit` and `line`, with derived values beside them, so an
 * edit form can take the record without picking the derived parts out. `program` can be null and
 * needs its own case on the screen.
 */
export const kosDosyaDetay = defineProcedure({
  ...READ,
  name: 'kos.dosyaDetay',
  description:
    'Bir KOSGEB dosyasını ön değerlendirmesi, kredileri, destek satırları ve program kartıyla verir.',
  input: z.object({ ...companyInput, fileId: idSchema }),
  output: z.object({
    asOf: z.string(),
    file: kosKartSchema,
    program: programBaglamiSchema.nullable(),
    assessment: z.object({
      status: z.enum(CRITERIA_OUTCOMES),
      headline: z.string(),
      results: z.array(criterion),
      failed: texts,
      unverifiable: texts,
    }),
    credits: z.array(
      z.object({ credit: kosKrediSchema, usable: figureDtoSchema, issues: texts, summary: z.string() }),
    ),
    supports: z.array(z.object({ line: kosSatirSchema, warning: nullableText })),
    /** Each kind of support for itself: what is repaid or invested is no grant. */
    totals: z.array(
      z.object({
        supportKind: z.enum(SUPPORT_KINDS),
        official: figureDtoSchema,
        /** None while nothing was paid. */
        paid: figureDtoSchema.nullable(),
      }),
    ),
    cash: cashPlanSchema,
    attention: texts,
    next: texts,
  }),
});
export type KosDetay = z.output<typeof kosDosyaDetay.output>;

/**
 * Only the name and description are given here; permission, input and output all come from
 * PLAN_TRANSFER.
 */
export const kosNakitPlaninaAktar = defineProcedure({
  ...PLAN_TRANSFER,
  name: 'kos.nakitPlaninaAktar',
  description:
    'Dosyanın beklenen destek ve iade tutarlarını nakit planına ekler. Her satır bir kez eklenir; eklenmeyenin nedeni söylenir.',
});

/**
 * The input names the line but no version, so it brings over whatever the line holds at the time
 * of the call.
 */
export const kosDestekKaydiEsitle = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'kos.destekKaydiEsitle',
  description:
    'Bir destek satırının destek kaydını oluşturur ya da satırın bugünkü durumuna getirir; etkilenen hesapları işaretler.',
  input: z.object({ ...companyInput, lineId: idSchema }),
  output: syncedSupportSchema,
  auditFields: ['companyId', 'lineId'],
});

/**
 * Includes the four writes imported from the records, so this one array covers the whole group.
 */
export const kosContracts = [
  kosDosyalar,
  kosDosyaDetay,
  kosDosyaKaydet,
  kosKrediKaydet,
  kosDestekSatiriKaydet,
  kosNakitPlaninaAktar,
  kosDestekKaydiEsitle,
  kosDurumDegistir,
] as const;
