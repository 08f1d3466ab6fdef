/*
 * Turns the finished company summary into the executive summary that reports share. Notes on the
 * result come first, then the findings, the gaps and the contradictions as items, while the
 * treatment plan becomes the steps to take. Nothing is judged anew here: findings keep the
 * severity and weight they have in the view.
 */
import type { CompanySummaryView } from '#shared/contracts/ozet/ozet.ts';
import { ozetHedef } from '#shared/ozet/screens.ts';
import { lowered } from '#shared/ozet/summary/sentences.ts';
import { GENEL_OZET_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, kisalt, maddeOlustur, surumMetni } from '#shared/rapor/degerlendirme/items.ts';
import { SUMMARY_AREA_STATUS_LABELS, SUMMARY_ROLE_LABELS } from '#shared/rapor/degerlendirme/labels.ts';
import type { ExecutiveSummary } from '#shared/rapor/degerlendirme/summary.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatInteger } from '#shared/text/display.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';

/**
 * Limits the reason alone. The title or label before it is added in full, so an item can be longer
 * than this.
 */
const REASON_LENGTH = 200;
/**
 * For texts that stand without a title: contradictions and the actions of the plan.
 */
const TEXT_LENGTH = 220;

/** "Likidite iyi, Kârlılık düzeltilmeli" */
export const areaStatuses = ({ diagnosis }: CompanySummaryView): string =>
  diagnosis.map(({ label, status }) => `${label} ${lowered(SUMMARY_AREA_STATUS_LABELS[status])}`).join(', ');

/** The notes tell why the result, and the ratios that rest on it, tell less than they seem to. */
export function genelOzetOzeti(view: CompanySummaryView, resultNotes: readonly string[]): ExecutiveSummary {
  const { run, company, findings, gaps, quality, treatment } = view;
  // Undefined when the glance has no health entry, and then the sentence on the score is left out
  // of `yargiEk`.
  const health = view.glance.find(({ code }) => code === 'SAGLIK')?.figure.value;
  // Findings of low severity are dropped. Notes, gaps and contradictions have no severity of their
  // own, so they enter as `orta` and carry `zorunlu`, which the findings do not. An impact is
  // passed on only when it has a value. The count in `kapsam` is the view's number of candidates,
  // which need not match the items listed here.
  return buildExecutiveSummary({
    kod: GENEL_OZET_REPORT_CODE,
    konu: 'Genel mali durum',
    bulgular: [
      ...resultNotes.map((text) =>
        maddeOlustur('orta', text, { hedef: ozetHedef('oranlar', run.id, 'Oranlar'), zorunlu: true }),
      ),
      ...findings.flatMap(({ severity, agirlik, title, reason, screen, screenParams, moneyImpact }) =>
        severity === 'dusuk'
          ? []
          : maddeOlustur(severity, `${title}: ${kisalt(reason, REASON_LENGTH)}`, {
              agirlik,
              hedef: ozetHedef(screen, run.id, title, screenParams),
              ...(moneyImpact?.value && { etki: fromFigureDto(moneyImpact) }),
            }),
      ),
      ...gaps.map(({ label, reason, where }) =>
        maddeOlustur('orta', `${label}: ${kisalt(reason, REASON_LENGTH)}`, {
          ...(where && { hedef: ozetHedef(where, run.id, label) }),
          zorunlu: true,
        }),
      ),
      ...quality.contradictions.map((text) =>
        maddeOlustur('orta', kisalt(text, TEXT_LENGTH), { zorunlu: true }),
      ),
    ],
    yol: treatment.map(({ action, screen, solvesText, horizon, role }) =>
      adimOlustur(kisalt(action, TEXT_LENGTH), {
        hedef: ozetHedef(screen, run.id, solvesText),
        sure: `${horizon} gün içinde`,
        sorumlu: SUMMARY_ROLE_LABELS[role],
      }),
    ),
    yargiEk: `${health ? `Sağlık skoru ${formatInteger(health)} puan. ` : ''}Alanlar: ${areaStatuses(view)}.`,
    dayanak: ['Genel Özet bulguları, teşhis ve tedavi planı', `Özet motoru ${view.version}`],
    kapsam: `${companyLabel(company)}; dönem ${run.periodLabel}, sürüm ${run.runNo}; ${surumMetni(run)}; ${view.findingCount} aday bulgu değerlendirildi.`,
    uyarilar: [view.disclaimer],
  });
}
