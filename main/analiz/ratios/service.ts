/*
 * Answers two requests about ratios: the catalogue of definitions, and the explanation of one
 * ratio with or without the figures of a stored run. The second takes a short path when no run is
 * given and otherwise checks access, run and company before it reads any figure.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { analizOranBilgi, analizOranKatalog, type RatioInfoDto } from '#shared/contracts/oran-bilgi.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { RATIO_GROUP_LABELS } from '#shared/oranlar/definitions/definition.ts';
import { buildRatioInfo } from '#shared/oranlar/info/ratio-info.ts';
import { ALL_RATIO_DEFS, EXTENDED_RATIO_DEFS, findRatioDefinition } from '#shared/oranlar/library/library.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { requireRun } from '../context/records.ts';
import { ratioInfosForRun, ratioInfoToDto } from './ratio-infos.ts';

/**
 * Call this after the module has loaded, since ratioCatalog is a const declared further down.
 */
export function registerOranBilgiHandlers(router: Router): void {
  router.handle(analizOranKatalog, ratioCatalog);
  router.handle(analizOranBilgi, ratioInfoForRun);
}

/**
 * Basic definitions come first, then the extended ones; the scope is set by the list a definition
 * comes from.
 */
const ratioCatalog = (): ResultOf<typeof analizOranKatalog> => [
  ...ALL_RATIO_DEFS.map((def) => catalogEntry(def, 'temel')),
  ...EXTENDED_RATIO_DEFS.map((def) => catalogEntry(def, 'ek')),
];

const catalogEntry = (
  { code, name, group, unit }: (typeof ALL_RATIO_DEFS)[number],
  scope: 'temel' | 'ek',
) => ({
  code,
  name,
  group,
  groupLabel: RATIO_GROUP_LABELS[group],
  unit,
  scope,
});

function ratioInfoForRun(
  { code, runId, companyId }: InputOf<typeof analizOranBilgi>,
  ctx: HandlerContext,
): RatioInfoDto {
  // The module is demanded just for a run's figures; the plain definition stays open to users
  // without it.
  if (runId && !ctx.requireUser().modules.includes('analiz'))
    throw new ZvError(
      'YETKI_YOK',
      'Oranın şirketteki değerini görmek için Analizler modülünün açık olması gerekir.',
    );
  const definition = findRatioDefinition(code);
  // A function, so that the error is created where it is thrown; an unknown code and a run without
  // an entry for the code give the same message.
  const unknown = () => new ZvError('BULUNAMADI', bulunamadiIletisi('Bu oran için tanım'));
  if (!definition) throw unknown();
  // With no run there is no period to label and no stored figure, so the definition alone is
  // explained.
  if (!runId) {
    const info = buildRatioInfo({ definition, periodLabel: '' });
    return ratioInfoToDto({ info, storedFigure: null }, { run: null, companyId });
  }
  const run = requireRun(ctx, runId);
  // The company is optional; when it is given, it must be the one that owns the run.
  if (companyId && run.companyId !== companyId)
    throw new ZvError('DOGRULAMA', 'Seçilen analiz çalıştırması bu şirkete ait değil.');
  // One code is asked for, so the first entry is the answer, and an empty list leaves it
  // undefined.
  const [entry] = ratioInfosForRun(ctx.db, run, [code]);
  if (!entry) throw unknown();
  return ratioInfoToDto(entry, { run, companyId });
}
