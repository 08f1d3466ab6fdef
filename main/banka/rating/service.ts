/*
 * Connects the rating calls to the router: reading the state, loading a template and saving what
 * the user typed. A template is picked and parsed first and stored afterwards, so a file that
 * fails to parse leaves the stored one as it was. Both writes go to the settings and leave an
 * audit record.
 */
import { readFile, stat } from 'node:fs/promises';
import { parseSablon, type RatingTemplate } from '#shared/banka/rating/template.ts';
import {
  bankaRatingDurum,
  bankaRatingGirdiKaydet,
  bankaRatingSablonYukle,
} from '#shared/contracts/banka/rating.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { assertExpectedVersion } from '../../db/history/save.ts';
import { getSettingRow, putSetting } from '../../db/stores/settings.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { createRatingReport } from './report.ts';
import { RATING_SABLON_KEY, ratedPeriod, ratingDurumOf, ratingInputsKey, saveRatingInputs } from './state.ts';

/**
 * A file of exactly 1,048,576 bytes still passes; one byte more is refused.
 */
const LARGEST_TEMPLATE_BYTES = 1024 * 1024;

export function registerBankaRatingService(router: Router, deps: ServiceDeps): void {
  router.handle(bankaRatingDurum, (input, { db }) => ratingDurumOf(db, input.companyId, input));
  // The picking waits on the user and the disk, so it runs as the preparation; its result reaches
  // the handler as the third argument.
  router.handle(bankaRatingSablonYukle, storeTemplate, { prepare: () => pickTemplate(deps) });
  router.handle(bankaRatingGirdiKaydet, saveInputs);
  offerReports(createRatingReport());
}

async function pickTemplate(deps: ServiceDeps): Promise<RatingTemplate | null> {
  const path = await deps.pickFile({
    title: 'Derecelendirme şablonunu seçin',
    filters: [{ name: 'JSON', extensions: ['json'] }],
  });
  if (!path) return null;
  // The size is asked before the content is read, so an oversized file is not loaded into memory.
  if ((await stat(path)).size > LARGEST_TEMPLATE_BYTES)
    throw new ZvError(
      'DOGRULAMA',
      'Şablon dosyası 1 MB sınırını aşıyor. Doğru dosyayı seçtiğinizi kontrol edin.',
    );
  return parseSablon(await readFile(path, 'utf8'));
}

function storeTemplate(
  _: unknown,
  ctx: HandlerContext,
  sablon: RatingTemplate | null,
): ResultOf<typeof bankaRatingSablonYukle> {
  // A closed file dialog is an answer, not an error, and nothing is written.
  if (!sablon) return { status: 'iptal' };
  // The key names no company: a new template replaces the old one for all of them.
  putSetting(ctx.repo, RATING_SABLON_KEY, { sablon, yuklenme: ctx.now });
  const after = { ad: sablon.ad, satirSayisi: sablon.satirlar.length };
  auditRecord(ctx, { table: 'settings', id: RATING_SABLON_KEY, after });
  return { status: 'ok', ...after };
}

function saveInputs(
  { companyId, periodId, version, ...after }: InputOf<typeof bankaRatingGirdiKaydet>,
  ctx: HandlerContext,
) {
  requireActiveCompany(ctx, companyId);
  // Uses the same choice of period as the reading side; otherwise the saved values would not be
  // found again.
  const key = ratingInputsKey(companyId, ratedPeriod(ctx.db, companyId, { periodId }));
  const stored = getSettingRow(ctx.db, key);
  // Without a stored row there is nothing to conflict with. With one, the caller must name its
  // version, so that two open screens do not overwrite each other.
  assertExpectedVersion('settings', stored && { id: key, version: stored.version }, version);
  auditRecord(ctx, { table: 'settings', id: key, companyId, after });
  return saveRatingInputs(ctx.repo, key, after);
}
