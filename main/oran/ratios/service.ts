/*
 * Answers two requests: the catalogue of ratios, and what there is to tell of one of them. Without
 * a run the second gives the definition alone. With a run it checks access, takes the entry built
 * from the stored rows and, for a ratio outside the core set that has no value there, tries to
 * compute one from the run.
 */
import { MODULE_LABELS } from '#shared/access/modules.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { analizOranBilgi, analizOranKatalog, type RatioInfoDto } from '#shared/contracts/oran/oran-bilgi.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { RATIO_GROUP_LABELS } from '#shared/oran/definitions/definition.ts';
import { buildRatioInfo } from '#shared/oran/info/ratio-info.ts';
import {
  ALL_RATIO_DEFS,
  CORE_CODES,
  EXTENDED_RATIO_DEFS,
  findRatioDefinition,
} from '#shared/oran/library/library.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { requireRun } from '../../analiz/context/records.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { loadExtended } from '../advanced/debt-service.ts';
import { type RatioInfoEntry, ratioInfosForRun, ratioInfoToDto } from './ratio-infos.ts';

export function registerOranBilgiHandlers(router: Router): void {
  router.handle(analizOranKatalog, ratioCatalog);
  router.handle(analizOranBilgi, ratioInfoForRun);
}

/**
 * The core ratios come first and the extended ones after them; the scope is decided by the set of
 * core codes, not by the list a ratio came from.
 */
const ratioCatalog = (): ResultOf<typeof analizOranKatalog> =>
  [...ALL_RATIO_DEFS, ...EXTENDED_RATIO_DEFS].map(({ code, name, group, unit }) => ({
    code,
    name,
    group,
    groupLabel: RATIO_GROUP_LABELS[group],
    unit,
    scope: CORE_CODES.has(code) ? 'temel' : 'ek',
  }));

function ratioInfoForRun(
  { code, runId, companyId }: InputOf<typeof analizOranBilgi>,
  ctx: HandlerContext,
): RatioInfoDto {
  // Only the value in a run needs the module; a definition is told without it. The check comes
  // before the lookups, so a user without the module gets this answer whether or not the code or
  // the run exists.
  if (runId && !ctx.requireUser().modules.includes('analiz'))
    throw new ZvError(
      'YETKI_YOK',
      `Oranın şirketteki değerini görmek için ${MODULE_LABELS.analiz} modülünün açık olması gerekir.`,
    );
  const definition = findRatioDefinition(code);
  const unknown = () => new ZvError('BULUNAMADI', bulunamadiIletisi('Bu oran için tanım'));
  if (!definition) throw unknown();
  if (!runId) {
    const info = buildRatioInfo({ definition, periodLabel: '' });
    return ratioInfoToDto({ info, storedFigure: null }, { run: null, companyId });
  }
  const run = requireRun(ctx, runId);
  // The company is optional; when it is given it must be that of the run, or the value of one
  // company would be told under another.
  if (companyId && run.companyId !== companyId)
    throw new ZvError('DOGRULAMA', 'Seçilen analiz çalıştırması bu şirkete ait değil.');
  const [entry] = ratioInfosForRun(ctx.db, run, [code]);
  // A code that has a definition yields one entry, so this mainly satisfies the type of the
  // destructured item.
  if (!entry) throw unknown();
  return ratioInfoToDto(withExtendedValue(ctx, run, entry), { run, companyId });
}

const EXTENDED_VALUE_NOTE = 'Ek oranlar çalıştırmada saklanmaz; çalıştırmanın mali tablolarından hesaplanır.';

/** Gives a ratio that runs don't store its value. Should that fail, its definition is still worth telling. */
function withExtendedValue(ctx: HandlerContext, run: AnalysisRunRow, entry: RatioInfoEntry): RatioInfoEntry {
  const { code } = entry.info.definition;
  // A core ratio stays as the run stored it, even without a value; nothing is computed in its
  // place.
  if (CORE_CODES.has(code) || entry.info.current) return entry;
  try {
    const result = loadExtended(ctx, run.id).extended.find((ratio) => ratio.code === code);
    if (!result) return entry;
    // The info is built anew from the result alone, so it has no comment, plan or earlier period.
    const info = buildRatioInfo({ definition: result.def, result, periodLabel: run.periodLabel });
    // The note follows a reason only; when there is none, null stays null.
    const missingReason = info.missingReason && `${info.missingReason} ${EXTENDED_VALUE_NOTE}`;
    // A Decimal is an object and so truthy even at zero; only a missing value leaves the figure
    // null.
    return { info: { ...info, missingReason }, storedFigure: result.value && toFigureDto(result.figure) };
  } catch (error) {
    ctx.logger.error(`Ek oran hesaplanamadı: ${code}`, error);
    return entry;
  }
}
