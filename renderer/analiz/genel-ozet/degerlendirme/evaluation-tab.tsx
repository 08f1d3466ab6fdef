/*
 * Builds the evaluation tab of a run from three separate reads that share its id. The assessment
 * fills the texts, lists and CFO cards, a second read fills the debt and cash cards, and the
 * summary contributes only its treatment steps. Those steps are counted here and not listed: the
 * button hands control back to the parent through onOpenPlan, which decides how the plan is
 * reached.
 */
import { ListChecksIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { AssessmentView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type { CompanySummaryView } from '#shared/contracts/ozet/ozet.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { CashPlanLinkedText } from '../../../banka/frame/cash-plan-text.tsx';
import { Answered } from '../../frame/answered.tsx';
import { OranliMetin } from '../../oran/oranli-metin.tsx';
import { CashQualityCard, DebtServiceCard } from './debt-and-cash.tsx';

export function OzetDegerlendirme({ run, onOpenPlan }: { run: AnalysisRunSummary; onOpenPlan(): void }) {
  const runId = run.id;
  const assessment = useApiQuery('analiz.degerlendirme', { runId });
  // Has an Answered block of its own, so that a failure or a slow answer here leaves the
  // assessment above it readable, and the other way round.
  const debtAndCash = useApiQuery('analizGelismis.borcNakit', { runId });
  // Only the data is taken, without its loading or error state: until it arrives, or if it fails,
  // the link to the plan is left out and the rest of the tab is unaffected. The link also waits
  // for the assessment, since it is rendered inside that block.
  const treatment = useApiQuery('ozet.getir', { runId }).data?.treatment;
  return (
    <>
      <Disclaimer text={RATING_DISCLAIMER} />
      <Answered query={assessment} what="Değerlendirme">
        {({ summaryParagraph, healthLine, strengths, risks, contradictions, cfoCards, cashCycleNote }) => (
          <>
            <Card title="Genel görünüm">
              <p>
                <OranliMetin text={`${summaryParagraph} ${healthLine}`} runId={runId} />
              </p>
              {contradictions.map(
                eachText((text, key) => (
                  <Notice key={key} tone="warning">
                    {text}
                  </Notice>
                )),
              )}
            </Card>
            <div className="grid gap-4 lg:grid-cols-2">
              <Card title="Güçlü yönler">
                <OranliListe items={strengths} empty="Öne çıkan güçlü yön yok." runId={runId} />
              </Card>
              <Card title="Riskler">
                <OranliListe items={risks} empty="Öne çıkan risk yok." runId={runId} />
              </Card>
            </div>
            {treatment && <PlanBaglantisi treatment={treatment} onOpenPlan={onOpenPlan} />}
            <div className="grid gap-4 lg:grid-cols-2">
              {cfoCards.map((card) => (
                <CfoCardView key={card.code} card={card} />
              ))}
            </div>
            <p className="text-muted text-sm">{cashCycleNote}</p>
          </>
        )}
      </Answered>
      <Answered query={debtAndCash} what="Borç servisi ve nakit akışı">
        {({ debtService, cashQuality }) => (
          <>
            <DebtServiceCard data={debtService} runId={runId} />
            <CashQualityCard data={cashQuality} />
          </>
        )}
      </Answered>
    </>
  );
}

/**
 * An empty list is replaced by its sentence, so no bare list element is left. The texts have no
 * ids of their own; eachText hands over the key that React needs next to the text.
 */
function OranliListe({ items, empty, runId }: { items: readonly string[]; empty: string; runId: string }) {
  if (!items.length) return <p className="text-muted">{empty}</p>;
  return (
    <ul className="grid list-disc gap-1 pl-5 marker:text-muted">
      {items.map(
        eachText((text, key) => (
          <li key={key}>
            <OranliMetin text={text} runId={runId} />
          </li>
        )),
      )}
    </ul>
  );
}

/**
 * An empty treatment still gets the card, with a sentence saying that there are no steps, and the
 * button stays in both cases. The caller leaves the card out only while it has no treatment at
 * all.
 */
function PlanBaglantisi({
  treatment,
  onOpenPlan,
}: Pick<CompanySummaryView, 'treatment'> & { onOpenPlan(): void }) {
  // Counts the steps of exactly that horizon, so the three numbers aren't cumulative: horizons of
  // 30, 30 and 90 days give 2, 0 and 1. A step with another horizon would make the list non-empty
  // without appearing in the sentence.
  const within = (days: number) => treatment.filter(({ horizon }) => horizon === days).length;
  return (
    <Card
      title="30/60/90 günlük plan"
      description="Plan tek yerde, Özet sekmesinin Tedavi bölümünde sorumlu rol, ilgili ekran ve beklenen etkiyle gösterilir; adımları oradan göreve dönüştürebilirsiniz."
    >
      <div data-degerlendirme-plan="baglanti" className="flex flex-wrap items-center justify-between gap-3">
        {treatment.length
          ? `Planda ilk 30 gün için ${within(30)}, 60 gün için ${within(60)}, 90 gün için ${within(90)} adım var.`
          : 'Bu çalıştırmada 30/60/90 günlük plana giren adım yok.'}
        <Button variant="outline" size="sm" onClick={onOpenPlan}>
          <ListChecksIcon />
          Tedavi planını aç
        </Button>
      </div>
    </Card>
  );
}

/**
 * Shows one headline figure with its extras, then the reasoning in words. Only the action text
 * goes through CashPlanLinkedText; comment and basis are printed as they come. Extras are keyed by
 * label, so labels must be unique within a card.
 */
function CfoCardView({
  card: { title, figure: value, extras, comment, action, basis },
}: {
  /**
   * Derived from the contract's type, so that a change to the card's shape shows up here when
   * types are checked.
   */
  card: AssessmentView['cfoCards'][number];
}) {
  return (
    <article
      aria-label={title}
      className="grid content-start gap-2 rounded-lg border bg-surface p-4 text-sm shadow-raised"
    >
      <h3 className="font-semibold text-base">{title}</h3>
      <Figure value={value} align="left" className="font-semibold text-xl" />
      <dl className="grid gap-x-6 gap-y-1 2xl:grid-cols-2">
        {extras.map((extra) => (
          <div key={extra.label} className="flex justify-between gap-3">
            <dt className="text-muted">{extra.label}</dt>
            <dd>
              <Figure value={extra.figure} />
            </dd>
          </div>
        ))}
      </dl>
      <p>Yorum: {comment}</p>
      <p>
        Aksiyon: <CashPlanLinkedText text={action} />
      </p>
      <p className="text-muted text-xs">Dayanak: {basis.join(' · ')}</p>
    </article>
  );
}
