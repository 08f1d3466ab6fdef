/*
 * Connects the centre of duties to the router and offers its report and assessment to the report
 * module. Reading goes straight to buildMerkezView and buildKapsam; the only writing is done by
 * saveAnswer, which keeps one answer for each company and profile question and changes it only
 * from a version the caller has read.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import { merkezDurum, merkezKapsam, merkezProfilKaydet } from '#shared/contracts/takvim/merkez.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { isProfilAnahtari } from '#shared/takvim/merkez/catalogue.ts';
import { buildKapsam } from '#shared/takvim/merkez/scope.ts';
import { MERKEZ_REPORT_CODE } from '#shared/takvim/merkez/vocabulary.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { merkezProfileAnswers } from '../../db/schema/index.ts';
import { listProfileAnswers } from '../../db/stores/takvim/merkez.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { merkezEvaluation, merkezReport } from './report.ts';
import { buildMerkezView } from './view.ts';

function saveAnswer(
  { companyId, soruKodu, cevap, version, reason }: InputOf<typeof merkezProfilKaydet>,
  ctx: HandlerContext,
) {
  requireActiveCompany(ctx, companyId);
  if (!isProfilAnahtari(soruKodu)) throw new ZvError('DOGRULAMA', 'Bu profil sorusu tanınmıyor.');
  const before = listProfileAnswers(ctx.db, companyId).find(({ questionKey }) => questionKey === soruKodu);
  // Stored answer and version must go together. An answer without a version is refused here, a
  // version without an answer two checks further down; both together mean an update, and neither
  // means a first answer.
  if (before && !version)
    throw new ZvError(
      'DOGRULAMA',
      'Bu soruya daha önce cevap verilmiş; güncellemek için ekranı yenileyip cevabı yeniden kaydedin.',
    );
  // Compared before the version is used, so a caller with an outdated version who repeats the
  // stored answer hears that it is already saved and not of a conflict.
  if (before?.answer === cevap) throw new ZvError('DOGRULAMA', 'Soru zaten bu cevapla kayıtlı.');
  if (!before && version) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Güncellenecek cevap kaydı'));
  // Whether the version is still current is left to saveWithHistory. An update also sets the
  // status to 'aktif' again.
  const saved =
    before && version
      ? saveWithHistory(
          merkezProfileAnswers,
          { id: before.id, version, answer: cevap, status: 'aktif' },
          ctx.repo,
          reason,
        )
      : saveWithHistory(
          merkezProfileAnswers,
          { companyId, questionKey: soruKodu, answer: cevap },
          ctx.repo,
          reason,
        );
  // For a first answer `before` stays undefined, which tells it apart from a change in the audit
  // trail.
  auditRecord(ctx, {
    table: 'merkez_profile_answers',
    id: saved.id,
    companyId,
    reason,
    before: before && { soru: soruKodu, cevap: before.answer },
    after: { soru: soruKodu, cevap },
  });
  // The caller needs this version for his next change, since a save without one is now refused.
  return { ok: true, version: saved.version } as const;
}

export function registerMerkezService(router: Router): void {
  router.handle(merkezDurum, ({ companyId }, ctx) =>
    buildMerkezView(ctx, ctx.requireUser(), companyId, todayOf(ctx)),
  );
  router.handle(merkezKapsam, buildKapsam);
  router.handle(merkezProfilKaydet, saveAnswer);
  offerReports(merkezReport);
  registerOzetSaglayici(MERKEZ_REPORT_CODE, merkezEvaluation);
}
