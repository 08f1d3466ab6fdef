/*
 * Connects the qualitative rating to the rest of the program: it serves the questions and the
 * saved rating, stores answers, and registers the report with its summary. Reading and saving
 * share ratingDto, so the screen gets the same form from both. A company and period have one
 * record, and the save path guards that before it writes.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import { nitelGetir, nitelKaydet, nitelSorular } from '#shared/contracts/kapanis/nitel.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { QUALITATIVE_QUESTIONS } from '#shared/kapanis/nitel/questions.ts';
import { QUALITATIVE_NOTE, scoreOf, weaknessOf } from '#shared/kapanis/nitel/score.ts';
import { hedef, kisalt, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import { COMPANY_PARAM, PERIOD_PARAM, textParam } from '#shared/rapor/params.ts';
import { periodInUse } from '../../analiz/context/records.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { qualitativeRatings } from '../../db/schema/index.ts';
import { findQualitativeRating } from '../../db/stores/kapanis/qualitative-ratings.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { qualitativeRatingOf, ratingDto } from './rating.ts';
import { NOT_ANSWERED, qualitativeReport } from './report.ts';

export function registerNitelService(router: Router): void {
  router.handle(nitelSorular, qualitativeQuestions);
  router.handle(nitelGetir, ({ companyId, periodId }, { db }) => ({
    rating: qualitativeRatingOf(db, companyId, periodId),
  }));
  router.handle(nitelKaydet, saveAnswers);
  offerReports(qualitativeReport);
  registerBelgeOzeti({
    kod: qualitativeReport.code,
    konu: 'Nitel değerlendirme',
    rota: '/banka/nitel-degerlendirme',
    dayanak: ['Kullanıcının cevapları'],
    ekBulgular({ params, ctx }) {
      // Either value may be missing from the parameters; the lookup is then skipped and the empty
      // answers go to weaknessOf.
      const [companyId, periodId] = [COMPANY_PARAM, PERIOD_PARAM].map(({ key }) => textParam(params, key));
      const rating = companyId && periodId ? qualitativeRatingOf(ctx.db, companyId, periodId) : null;
      const weakness = weaknessOf(rating?.answers ?? {});
      return weakness
        ? [
            maddeOlustur(weakness.oncelik, kisalt(weakness.metin), {
              hedef: hedef('/banka/nitel-degerlendirme', { referans: 'Değerlendirme' }),
              zorunlu: true,
            }),
          ]
        : [];
    },
    bekleyen: [
      {
        // Matches the rows of the report's question tables by the text in their answer column.
        bekler: ({ answer }) => answer === NOT_ANSWERED,
        oncelik: 'orta',
        metin: ({ length }) => `${length} soru cevaplanmadı.`,
      },
    ],
  });
}

function qualitativeQuestions() {
  const { value: groups, basis } = QUALITATIVE_QUESTIONS;
  // Scoring an empty set is enough to learn the maximum, since it doesn't depend on what was
  // answered.
  return { groups, basis, maxTotal: scoreOf({}).maxTotal, note: QUALITATIVE_NOTE };
}

function saveAnswers({ answers, ...input }: InputOf<typeof nitelKaydet>, ctx: HandlerContext) {
  const { companyId, periodId, id } = input;
  requireActiveCompany(ctx, companyId);
  periodInUse(ctx.db, periodId, companyId);
  const { score, answered } = scoreOf(answers);
  // scoreOf counts only answers it knows. Three entries with one unknown code give 2 answered
  // against 3 sent, so nothing is saved, not even the two good ones.
  if (answered < Object.keys(answers).length)
    throw new ZvError('DOGRULAMA', 'Cevaplardan biri soru listesinde yok; ekranı yenileyin.');
  const before = findQualitativeRating(ctx.db, companyId, periodId);
  // An id must belong to the record of this very company and period. It also fails when no record
  // exists yet.
  if (id && id !== before?.id)
    throw new ZvError('BULUNAMADI', bulunamadiIletisi('Nitel değerlendirme kaydı'));
  // Without an id the caller believes this is the first save; going on would replace or duplicate
  // answers it has not seen.
  if (!id && before)
    throw new ZvError(
      'SURUM_CAKISMASI',
      'Bu dönem için nitel değerlendirme zaten kaydedilmiş; ekranı yenileyin.',
    );

  // The input still carries the id and version next to the company and period. The score is
  // calculated here from the answers and not taken from the caller.
  const after = saveWithHistory(
    qualitativeRatings,
    { ...input, answersJson: JSON.stringify(answers), score },
    ctx.repo,
  );
  auditRecord(ctx, { table: 'qualitative_ratings', id: after.id, companyId, before, after });
  return ratingDto(ctx.db, after);
}
