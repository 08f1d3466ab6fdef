/*
 * Stores what was typed for a bank rating and builds the state shown for it. A read takes the
 * stored template, the inputs saved for the rated period and the ratios of the matching analysis,
 * and scores them together; no score is stored. Inputs are saved with the indicators they were
 * typed for, and each read compares these with the current template. Saving and reading must
 * therefore use the same key and the same way of naming an indicator.
 */
import { z } from 'zod';
import { degerlendirRating, ownValue } from '#shared/banka/rating/score.ts';
import {
  type RatingTemplate,
  type RatingTemplateRow,
  ratingSablonSchema,
} from '#shared/banka/rating/template.ts';
import { SABLON_YOK_MESAJI } from '#shared/banka/rating/texts.ts';
import { type RatingState, ratingInputsSchema } from '#shared/contracts/banka/rating.ts';
import { missing } from '#shared/money/figure.ts';
import type { RunChoice } from '#shared/rapor/params.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { valueKey } from '#shared/text/folding.ts';
import { figuresToDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { runForContext } from '../../db/stores/analiz/run-context.ts';
import { listRatioResults } from '../../db/stores/analiz/run-results.ts';
import { getSetting, getSettingRow, putSetting } from '../../db/stores/settings.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';

export const RATING_SABLON_KEY = SETTING_KEYS.ratingTemplate;
/** What was saved before it belonged to a period has none in its key. */
export const ratingInputsKey = (companyId: string, periodId: string | null) =>
  ['banka.rating.girdi', companyId, periodId].filter(Boolean).join('.');

/** The period that is rated: the chosen one, else that of the latest analysis. */
export function ratedPeriod(db: Db, companyId: string, { periodId, runId }: RunChoice): string | null {
  // A period chosen without a run needs no lookup, so inputs can be kept for a period that has no
  // analysis yet.
  if (periodId && !runId) return periodId;
  const found = runForContext(db, companyId, periodId, runId);
  // The period of the run that was found wins. Without a run the chosen period remains, and null
  // leads to the key without a period.
  return found.status === 'tamam' ? found.run.periodId : (periodId ?? null);
}

const OF_NO_PERIOD =
  'Seçimler ve elle yazılan değerler, dönemi bilinmeyen eski bir kayıttan alındı. Bu dönem için doğruysa kaydedin, değilse düzeltin.';

/** With the indicators for which the inputs were typed, by row code: another template may ask something else under it. */
const savedInputsSchema = ratingInputsSchema.extend({
  gostergeler: z.record(z.string(), z.string()).optional(),
});

/**
 * Name and unit together say what a typed value means: 5 years is not 5 percent. Folding them to a
 * key lets mere differences of writing pass as the same indicator.
 */
const indicatorOf = ({ ad, kaynak }: RatingTemplateRow) =>
  valueKey([ad, kaynak?.birim].filter(Boolean).join(' '));

export function saveRatingInputs(
  repo: RepoContext,
  key: string,
  inputs: z.output<typeof ratingInputsSchema>,
) {
  // Without a usable template no indicators are recorded, and a later read then has nothing to
  // compare and keeps the values.
  const rows = storedTemplate(repo.db)?.sablon.satirlar ?? [];
  const gostergeler = Object.fromEntries(rows.map((row) => [row.kod, indicatorOf(row)]));
  return putSetting(repo, key, { ...inputs, gostergeler });
}

/** What was typed for another period or another indicator says nothing of this one. */
function savedInputs(db: Db, companyId: string, periodId: string | null, template: RatingTemplate) {
  const own = getSettingRow(db, ratingInputsKey(companyId, periodId));
  // The record without a period serves only while this period has none of its own. If it cannot be
  // read in the expected form, the inputs count as empty.
  const saved = own ?? getSettingRow(db, ratingInputsKey(companyId, null));
  const { gostergeler, ...typed }: z.output<typeof savedInputsSchema> =
    savedInputsSchema.safeParse(saved && parseJson(saved.valueJson)).data ?? NO_INPUTS;
  const changed = template.satirlar.filter((row) => {
    // Row codes come from the template file and may equal the name of an inherited property, so
    // only the record's own entries are looked up.
    const before = gostergeler && ownValue(gostergeler, row.kod);
    const isTyped = ownValue(typed.nitel, row.kod) || ownValue(typed.elle, row.kod);
    // An older record without indicators has no earlier name to compare, so its values stay.
    return isTyped && before && before !== indicatorOf(row);
  });
  const codes = new Set(changed.map(({ kod }) => kod));
  const kept = (inputs: Record<string, string>) =>
    Object.fromEntries(Object.entries(inputs).filter(([kod]) => !codes.has(kod)));
  const girdi = { nitel: kept(typed.nitel), elle: kept(typed.elle) };
  // Judged after the dropping: if nothing of the old record is left, there is nothing to confirm
  // and no warning.
  const isOld = !own && [girdi.nitel, girdi.elle].some((inputs) => Object.keys(inputs).length > 0);
  const ofOthers = `Şu satırlara başka bir şablonun göstergesi için yazılan değer alınmadı; yeniden girin: ${changed.map(({ ad }) => ad).join(', ')}.`;
  // The version is that of the period's own record. Values taken from the old record carry null,
  // because saving them creates a new row and does not change the old one.
  return {
    girdi,
    version: own?.version ?? null,
    warnings: [...(isOld ? [OF_NO_PERIOD] : []), ...(changed.length ? [ofOthers] : [])],
  };
}

const storedTemplateSchema = z.object({ sablon: ratingSablonSchema, yuklenme: z.string() });
/**
 * Undefined both when nothing is stored and when the stored value no longer fits the schema, so
 * callers have one case to handle.
 */
const storedTemplate = (db: Db) => storedTemplateSchema.safeParse(getSetting(db, RATING_SABLON_KEY)).data;

const NO_TEMPLATE = 'Banka derecelendirme şablonu yüklenmediği için puan hesaplanmadı.';
const NO_INPUTS = { nitel: {}, elle: {} };

/**
 * Keeps the full shape of a state, so readers need no second type. Both totals carry the same
 * reason in place of a number.
 */
function withoutTemplate(sirket: RatingState['sirket']): RatingState {
  const none = toFigureDto(missing(NO_TEMPLATE, [], ['Şablon'], 'puan'));
  return {
    durum: 'sablon_yok',
    mesaj: SABLON_YOK_MESAJI,
    sablon: null,
    sirket,
    analiz: null,
    satirlar: [],
    toplam: none,
    enYuksek: none,
    not: { etiket: null, neden: NO_TEMPLATE },
    girdi: NO_INPUTS,
    girdiSurumu: null,
    uyarilar: [],
  };
}

/** Evaluated anew at each read. A stored template that no longer has the template's form counts as none. */
export function ratingDurumOf(db: Db, companyId: string, { periodId, runId }: RunChoice): RatingState {
  const company = getCompany(db, companyId);
  const sirket = company ? { id: company.id, ad: companyLabel(company) } : null;
  const stored = storedTemplate(db);
  if (!stored) return withoutTemplate(sirket);

  const { sablon, yuklenme } = stored;
  const { girdi, version, warnings } = savedInputs(
    db,
    companyId,
    ratedPeriod(db, companyId, { periodId, runId }),
    sablon,
  );
  // The same choice that picked the inputs picks the run, so the typed values and the ratios
  // belong together.
  const found = runForContext(db, companyId, periodId, runId);
  const analiz = found.status === 'tamam' ? { id: found.run.id, donem: found.run.periodLabel } : null;
  // Keyed by ratio code for the lookup by row. Without an analysis it is null, and the rows that
  // need no ratio can still be scored.
  const run = analiz && {
    ...analiz,
    ratios: new Map(listRatioResults(db, analiz.id).map((ratio) => [ratio.ratioCode, ratio])),
  };
  const rating = degerlendirRating(sablon, girdi, run);
  // A missing analysis matters only to a template with ratio rows; for others the warning would be
  // noise.
  const readsRatios = rating.satirlar.some((row) => row.girdi === 'oran');
  const { ad, banka = null, kaynak, surum, satirlar } = sablon;
  // The inputs given back are the ones left after the dropping, so the form shows what was scored.
  // The rows, totals and grade come from the converted rating.
  return {
    durum: 'hazir',
    mesaj: `${ad} şablonuyla değerlendirildi. Ağırlık, eşik ve puanlar şablon dosyasından gelir; programda tanımlı değildir.`,
    sablon: { ad, banka, kaynak, surum, yuklenme, satirSayisi: satirlar.length },
    sirket,
    analiz,
    girdi,
    girdiSurumu: version,
    ...figuresToDto(rating),
    uyarilar: [
      ...warnings,
      ...(found.status === 'eksik' && readsRatios
        ? [`${found.neden} Oran kaynaklı satırlar bu nedenle puanlanamadı.`]
        : []),
    ],
  };
}
