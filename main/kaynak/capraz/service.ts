/*
 * Answers the cross-check overview and saves the code sets it compares by. The comparison is
 * worked out first, in steps with pauses; then `overviewOf` turns the result into the answer in
 * one go and writes the findings that follow from it. The screen and the run control share this
 * path, so both leave the same findings behind. Saving codes changes the options of the source
 * only, and the comparisons follow at the next overview.
 */
import { setImmediate } from 'node:timers/promises';
import { caprazBulgusu } from '#engine/bulgu/of-views.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type CrossCheckOverview,
  kaynakCaprazKodlar,
  kaynakCaprazOzet,
} from '#shared/contracts/kaynak/capraz.ts';
import { withPauses } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import {
  CrossCheckCodeError,
  defaultCrossCheckCodes,
  normalizeCrossCheckCodes,
} from '#shared/kaynak/capraz/codes.ts';
import { figuresToCappedDto } from '#shared/wire/figure-dto.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import { bulgulariYazIzinli } from '../../bulgu/write.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { requireSource, sourceDto, withOptions } from '../sources/source.ts';
import { codesOf, crossCheckOverview, NO_TRIAL_BALANCE } from './overview.ts';

export function registerCrossCheckHandlers(router: Router): void {
  // `prepare` does the long reading and hands its result over as `checked`, so the handler itself
  // stays synchronous and has no pause amid its writes.
  router.handle(kaynakCaprazOzet, (_input, ctx, checked: CrossCheck) => overviewOf(checked, ctx), {
    prepare: crossCheck,
  });
  router.handle(kaynakCaprazKodlar, saveCodes);
  offerRunControl({
    ad: 'Muhasebe programıyla çapraz kontrol',
    async hazirla({ companyId }, ctx) {
      // Names neither source nor period, which leaves the choice to `crossCheckOverview`.
      const checked = await crossCheck({ companyId, sourceId: null, periodId: null }, ctx);
      return () => overviewOf(checked, ctx);
    },
  });
}

/**
 * Pausing with `setImmediate` gives the event loop a turn, so a large ledger doesn't hold up other
 * calls.
 */
const crossCheck = (wanted: InputOf<typeof kaynakCaprazOzet>, ctx: HandlerContext) =>
  withPauses(crossCheckOverview(ctx, wanted), setImmediate);
type CrossCheck = Awaited<ReturnType<typeof crossCheck>>;

function overviewOf({ resolved, found }: CrossCheck, ctx: HandlerContext): CrossCheckOverview {
  const sets = {
    codes: resolved.codes,
    defaultCodes: defaultCrossCheckCodes(),
    codesCustom: resolved.custom,
  };
  // Still carries the code sets and their warnings, so they can be shown before there is a trial
  // balance. No finding is written on this path.
  if (!found)
    return {
      ...sets,
      available: false,
      reason: NO_TRIAL_BALANCE,
      source: null,
      items: [],
      comparisons: [],
      warnings: resolved.warnings,
    };
  const { mizan, source, dataSource } = found;
  const comparisons = figuresToCappedDto(found.comparisons);
  // Each finding goes under its own scope key and names the source and trial balance it rests on.
  // A comparison that yields no finding object writes nothing.
  for (const comparison of comparisons) {
    const finding = caprazBulgusu(comparison, source.sourceLabel);
    // An archived source may be looked at, but has nothing more to say.
    if (finding && dataSource.status !== 'arsiv')
      bulgulariYazIzinli(ctx, {
        companyId: mizan.companyId,
        periodId: mizan.periodId,
        runId: mizan.id,
        restsOn: [dataSource.id, mizan.id],
        unjudged: [],
        scopeKey: finding.anahtar,
        sourceType: 'karsilastirma',
        items: finding.items,
      });
  }
  const warnings = [...resolved.warnings, ...found.warnings];
  return {
    ...sets,
    available: true,
    reason: null,
    source,
    items: figuresToCappedDto(found.items),
    comparisons,
    warnings,
  };
}

/**
 * Turns a code error into a field error at the set concerned, such as `codes.cash`, or at `codes`
 * if no set is named. Other errors pass through unchanged.
 */
function typedCodes(codes: unknown) {
  try {
    return normalizeCrossCheckCodes(codes);
  } catch (error) {
    throw error instanceof CrossCheckCodeError
      ? fieldError(error.key ? `codes.${error.key}` : 'codes', error.message)
      : error;
  }
}

/**
 * Default sets are recorded by a single word, so the audit tells a return to the defaults from
 * custom sets that happen to be equal.
 */
function auditedCodes(source: DataSourceRow) {
  const { custom, codes } = codesOf(source);
  return { kodKumeleri: custom ? codes : 'varsayılan' };
}

function saveCodes(
  { sourceId: id, version, codes }: InputOf<typeof kaynakCaprazKodlar>,
  ctx: HandlerContext,
) {
  const source = requireSource(ctx, id);
  // Without codes the option is passed as undefined, which is the return to the defaults that the
  // reason below records.
  const optionsJson = withOptions(source, { crossCheck: codes ? typedCodes(codes) : undefined });
  const reason = codes
    ? 'Çapraz kontrol kod kümeleri değişti'
    : 'Çapraz kontrol kod kümeleri varsayılana döndü';
  // `version` is the one the caller read. `source` was fetched before this write and serves as the
  // audit's earlier state, so the two steps can't be swapped.
  const saved = saveWithHistory(dataSources, { id, version, optionsJson }, ctx.repo, reason);
  ctx.audit({
    action: 'kaynak.caprazKodlar',
    entityTable: 'data_sources',
    entityId: id,
    companyId: source.companyId,
    before: auditedCodes(source),
    after: auditedCodes(saved),
  });
  const resolved = codesOf(saved);
  return { source: sourceDto(ctx.db, saved), codes: resolved.codes, codesCustom: resolved.custom };
}
