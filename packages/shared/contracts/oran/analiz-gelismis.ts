// What goes beyond the stored ratios of a run; all of it is computed on request.

import { z } from 'zod';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { analysisRunSummarySchema } from '../analiz/analiz.ts';
import { ratioCardSchema } from '../analiz/analiz-gorunum.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalText,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
  yilSchema,
} from '../fields.ts';

const fig = figureDtoSchema;
const texts = z.array(z.string());
/**
 * A plain object of fields, not a schema, so that it can be spread flat into several outputs.
 * Nothing ties the two fields together: available false with a null reason would still parse.
 */
const availability = { available: z.boolean(), reason: nullableText };
/**
 * Shared by the three contracts that start from a run. The input names no company, so the company
 * has to be found through the run. The const assertion keeps 'read' and 'analiz' as literal types
 * instead of plain strings.
 */
const ofRun = { input: z.object({ runId: idSchema }), permission: 'read', module: 'analiz' } as const;

/**
 * One shape serves both the three-stage and the five-stage split, which is why factors is an
 * array. The schema doesn't compare its length with stages.
 */
const decompositionSchema = z.object({
  stages: z.int(),
  ...availability,
  roe: fig,
  factors: z.array(z.object({ code: z.string(), label: z.string(), formula: z.string(), value: fig })),
});
export type DecompositionDto = z.output<typeof decompositionSchema>;

/**
 * Breaks the change from previousRoe to currentRoe into one effect per step. That the effects add
 * up to total isn't checked here; the code that fills the bridge has to keep it so.
 */
const bridgeSchema = z.object({
  stages: z.int(),
  ...availability,
  previousRoe: fig,
  currentRoe: fig,
  steps: z.array(z.object({ code: z.string(), label: z.string(), effect: fig })),
  total: fig,
  dominant: nullableText,
});
export type BridgeDto = z.output<typeof bridgeSchema>;

/**
 * The current decompositions are required, while the previous ones and the bridges may be null, so
 * a run with nothing earlier to compare with still gets an answer. A null decomposition differs
 * from one with available set to false, which can carry a reason. A reader has to handle both.
 */
export const analizGelismisOranlar = defineProcedure({
  name: 'analizGelismis.oranlar',
  description:
    'Bir çalıştırmanın ek oranlarını, DuPont ayrıştırmasını ve çalışma sermayesi tablosunu hesaplar. Hiçbir kaydı değiştirmez.',
  ...ofRun,
  output: z.object({
    run: analysisRunSummarySchema,
    ratios: z.array(ratioCardSchema),
    dupont: z.object({
      previousLabel: nullableText,
      current3: decompositionSchema,
      current5: decompositionSchema,
      previous3: decompositionSchema.nullable(),
      previous5: decompositionSchema.nullable(),
      bridge3: bridgeSchema.nullable(),
      bridge5: bridgeSchema.nullable(),
      comments: texts,
    }),
    workingCapital: z.object({
      previousLabel: nullableText,
      items: z.array(
        z.object({
          code: z.string(),
          label: z.string(),
          value: fig,
          previous: fig.nullable(),
          change: fig.nullable(),
          reused: z.boolean(),
        }),
      ),
      comments: texts,
    }),
    duvenkaMap: z.array(
      z.object({
        duvenka: z.string(),
        zv: nullableText,
        zvName: nullableText,
        ext: nullableText,
        extName: nullableText,
        note: nullableText,
      }),
    ),
    disclaimer: z.string(),
  }),
});
export type AdvancedRatiosView = z.output<(typeof analizGelismisOranlar)['output']>;

/**
 * The settings spread in here name only the 'analiz' module. The narrower rule in the description,
 * that installments are read only for users with the bank module open, isn't expressed by the
 * contract and must be kept where the installments are read. The two halves have their own
 * availability, so cash quality can be given when debt service can't.
 */
export const analizGelismisBorcNakit = defineProcedure({
  name: 'analizGelismis.borcNakit',
  description:
    'Dönem sonunu izleyen kredi taksitlerini FAVÖK ile karşılaştırır ve kârın nakde dönüşüp dönüşmediğini gösterir. Taksitler yalnız banka modülü açık kullanıcıya okunur. Hiçbir kaydı değiştirmez.',
  ...ofRun,
  output: z.object({
    debtService: z.object({
      ...availability,
      windowStart: z.string(),
      windowEnd: z.string(),
      windowMonths: z.int(),
      windowTotal: fig,
      ebitda: fig,
      dscr: ratioCardSchema,
      interestCoverage: fig,
      netDebtToEbitda: fig,
      financeToSales: fig,
      months: z.array(
        z.object({
          month: z.string(),
          count: z.int(),
          principal: fig,
          interest: fig,
          other: fig,
          total: fig,
          cumulative: fig,
          cumulativeCoverage: fig,
        }),
      ),
      excluded: texts,
      installmentCount: z.int(),
      notes: texts,
    }),
    cashQuality: z.object({
      ...availability,
      operatingCashflow: fig,
      netProfit: fig,
      cashToProfit: fig,
      accrualRatio: fig,
      freeCashflow: fig,
      fcfToFinancialDebt: fig,
      ocfToDebt: fig,
      warnings: texts,
      comments: texts,
    }),
  }),
});
export type DebtAndCashView = z.output<(typeof analizGelismisBorcNakit)['output']>;

/**
 * Average, median and quartiles may each be null because an entry can be stored without them. The
 * firm's value and the difference may not be null, so a row with nothing to compare still has to
 * fill both, and 'bilinmiyor' is there for its assessment.
 */
export const analizGelismisSektor = defineProcedure({
  name: 'analizGelismis.sektor',
  description:
    'Bir çalıştırmanın oranlarını şirketin kendi girdiği sektör değerleriyle karşılaştırır. Hiçbir kaydı değiştirmez.',
  ...ofRun,
  output: z.object({
    run: analysisRunSummarySchema,
    rows: z.array(
      z.object({
        code: z.string(),
        name: z.string(),
        unit: z.string(),
        year: z.int(),
        source: z.string(),
        firm: fig,
        average: fig.nullable(),
        median: fig.nullable(),
        lowerQuartile: fig.nullable(),
        upperQuartile: fig.nullable(),
        difference: fig,
        assessment: z.enum(['olumlu', 'olumsuz', 'notr', 'bilinmiyor']),
      }),
    ),
    naceCode: nullableText,
    disclaimer: z.string(),
  }),
});
/**
 * Despite its name this is the comparison of a run with the entries. The stored entry itself is
 * SectorEntry.
 */
export type SectorEntriesView = z.output<(typeof analizGelismisSektor)['output']>;

const entryStatus = z.enum(['aktif', 'arsiv']);

/**
 * The four sector values are text here, whereas the comparison above returns them as figures. Code
 * that moves a value from one to the other has to convert it.
 */
export const sectorEntrySchema = recordMetaSchema.extend({
  id: z.string(),
  metricCode: z.string(),
  year: z.int(),
  average: nullableText,
  median: nullableText,
  lowerQuartile: nullableText,
  upperQuartile: nullableText,
  source: z.string(),
  sourceUrl: nullableText,
  naceCode: nullableText,
  note: nullableText,
  status: entryStatus,
});
export type SectorEntry = z.output<typeof sectorEntrySchema>;

/**
 * Values arrive as text of limited length, and nothing here checks that they are numbers. An empty
 * source passes as well, since trim and max set no minimum, so the refusal that sektorEkle
 * describes has to come from a later check.
 */
const entryInput = z.object({
  companyId: idSchema,
  metricCode: z.string().max(60),
  year: yilSchema,
  average: optionalText(40),
  median: optionalText(40),
  lowerQuartile: optionalText(40),
  upperQuartile: optionalText(40),
  source: z.string().trim().max(200),
  sourceUrl: optionalText(500),
  naceCode: optionalText(20),
  note: optionalText(500),
});
/**
 * Both fields are needed to change an existing entry. Adding takes neither, as there is no record
 * yet.
 */
const ofEntry = { id: idSchema, version: versionSchema };
/**
 * Adding, correcting and changing status all ask for 'edit'. The description of sektorDurum also
 * wants the delete permission for archiving; that depends on the status sent, so this fixed value
 * can't express it.
 */
const writesEntry = {
  output: sectorEntrySchema,
  permission: 'edit',
  module: 'analiz',
  audit: true,
  periodExempt: 'Sektör kaydı bir kıyas değeridir; muhasebe tutarını değiştirmez.',
} as const;

/**
 * Archived entries come along with the active ones, so a caller that wants only those in use must
 * filter by status.
 */
export const analizGelismisSektorKayitlari = defineProcedure({
  name: 'analizGelismis.sektorKayitlari',
  description:
    'Şirketin kendi girdiği sektör değerlerini, arşivdekilerle birlikte listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema }),
  output: z.array(sectorEntrySchema),
  permission: 'read',
  module: 'analiz',
});

export const analizGelismisSektorEkle = defineProcedure({
  name: 'analizGelismis.sektorEkle',
  description: 'Şirkete bir oranın sektör değerlerini ekler. Kaynağı yazılmayan değeri reddeder.',
  input: entryInput,
  ...writesEntry,
});

/**
 * Takes the whole entry, not just the changed fields: metricCode and source must be sent again
 * even when only the note changes.
 */
export const analizGelismisSektorGuncelle = defineProcedure({
  name: 'analizGelismis.sektorGuncelle',
  description: 'Şirketin bir sektör kaydını düzeltir. Arşivdeki kaydı reddeder.',
  input: entryInput.extend(ofEntry),
  ...writesEntry,
});

/**
 * The status sent decides the direction, so one call serves both archiving and restoring. The
 * sector values aren't part of the input: a median sent along is stripped by z.object and changes
 * nothing.
 */
export const analizGelismisSektorDurum = defineProcedure({
  name: 'analizGelismis.sektorDurum',
  description:
    'Bir sektör kaydını gerekçeyle arşive alır ya da arşivden çıkarır. Arşive almak silme yetkisi ister.',
  input: z.object({ companyId: idSchema, ...ofEntry, status: entryStatus, reason: reasonSchema }),
  ...writesEntry,
});

/**
 * Gives the codes that an entry can be made for. The input schema of an entry checks only the
 * length of metricCode, so this list is where a caller finds usable ones.
 */
export const analizGelismisGostergeler = defineProcedure({
  name: 'analizGelismis.gostergeler',
  description: 'Sektör kaydı girilebilecek oranları birimleriyle listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.array(
    z.object({
      code: z.string(),
      name: z.string(),
      unit: z.string(),
      group: z.string(),
      source: z.enum(['temel', 'ek']),
    }),
  ),
  permission: 'read',
  module: 'analiz',
});

export const analizGelismisContracts = [
  analizGelismisOranlar,
  analizGelismisBorcNakit,
  analizGelismisSektor,
  analizGelismisSektorKayitlari,
  analizGelismisSektorEkle,
  analizGelismisSektorGuncelle,
  analizGelismisSektorDurum,
  analizGelismisGostergeler,
] as const;
