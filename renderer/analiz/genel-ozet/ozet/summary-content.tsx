/*
 * Loads the summary of one run and lays out its blocks, from the company line to the data quality
 * card. The blocks fetch none of the summary themselves: they get the loaded view, and only
 * OzetBakis gets a copy with altered glance items. That copy differs when the reader has chosen
 * the periodic view, where a ratio scaled to a year is replaced by the period's own value from a
 * second query. The component also carries out a request to scroll to the treatment plan, which
 * has to wait until the view has arrived.
 */
import { useEffect } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { GuardedLink } from '#kit/form/guarded-link.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { GLANCE_ORAN_KODU } from '#shared/ozet/summary/glance.ts';
import { SUMMARY_DATA_STATUS_LABELS } from '#shared/rapor/degerlendirme/labels.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { DonemGorunumAnahtari } from '../../donem-gorunumu/donem-gorunum-anahtari.tsx';
import { donemselDeger, useDonemGorunumu, useYillikliOranlar } from '../../donem-gorunumu/donem-gorunumu.ts';
import { LoadingContent } from '../../frame/analysis-page.tsx';
import { Headed } from '../../frame/headed.tsx';
import { HesapBazliTaramaBaglantisi } from '../../hesap-risk/shared.tsx';
import { OzetTeshis } from './diagnosis.tsx';
import { OzetBulgular } from './findings.tsx';
import { OzetBakis } from './glance.tsx';
import { ScreenLink, type ViewProps } from './parts.tsx';
import { OZET_TEDAVI_ID, OzetTedavi } from './treatment.tsx';

const DONEMSEL_GOSTERGE_NOTU = 'Ara dönemin kendi değeridir; yıllıklandırılmadı ve bantla değerlendirilmez.';

interface Props {
  runId: string;
  /** The evaluation tab has asked for the treatment plan. */
  scrollToPlan: boolean;
  /**
   * Called once the scroll has been scheduled. The owner should then turn scrollToPlan off, since
   * the effect also depends on the view and would scroll again when new data comes in.
   */
  onScrolled(): void;
}

export function SummaryContent({ runId, scrollToPlan, onScrolled }: Props) {
  const { data: view, error } = useApiQuery('ozet.getir', { runId });
  const [gorunum] = useDonemGorunumu();
  // The choice counts only if the run has ratios scaled to a year. Otherwise "donemsel" has
  // nothing to change, and both the notice and the second query stay off.
  const periodic = useYillikliOranlar(runId).size > 0 && gorunum === 'donemsel';
  // The glance's one ratio that a year scales is an extended one, which the run doesn't store.
  const extended = useApiQuery('analizGelismis.oranlar', { runId }, { enabled: periodic }).data?.ratios;
  // Does nothing until both the view and the request are there, because the plan's heading is not
  // in the document while the loading content is shown. It runs again when the view arrives.
  useEffect(() => {
    if (!view || !scrollToPlan) return;
    // The router scrolls to the top once the new address is drawn.
    requestAnimationFrame(() => document.getElementById(OZET_TEDAVI_ID)?.scrollIntoView({ block: 'start' }));
    onScrolled();
  }, [view, scrollToPlan, onScrolled]);

  // Tested before the missing view; a failed first load has no view either and would otherwise
  // look like endless loading. The hooks above run in either case, as React requires.
  if (error)
    return (
      <div role="alert">
        <Notice tone="warning">
          Genel Özet hazırlanamadı. Analiz çalıştırmasını yeniden seçin veya Çalıştırmalar ekranından analizi
          yeniden çalıştırın.
        </Notice>
      </div>
    );
  if (!view) return <LoadingContent />;
  // An item is swapped only when the periodic view is on, the extended ratios have loaded and an
  // annualized ratio has the code mapped to that item. In all other cases it passes through
  // untouched, so the stored figure stays visible while the second query runs. The swap also
  // clears previous, trend and tone, which belong to the stored figure, not the periodic one; with
  // previous null, the card drops its comparison line and shows the note instead.
  const glance = view.glance.map((item) => {
    const card =
      periodic &&
      extended?.find(({ code, annualized }) => annualized && code === GLANCE_ORAN_KODU[item.code]);
    return card
      ? {
          ...item,
          figure: donemselDeger(card),
          previous: null,
          trend: null,
          tone: null,
          note: DONEMSEL_GOSTERGE_NOTU,
        }
      : item;
  });
  return (
    <>
      <Disclaimer text={view.disclaimer} />
      <DonemGorunumAnahtari runId={runId} />
      {periodic && (
        <Notice tone="warning">
          Dönemsel görünüm yalnız "Tek bakışta" bölümündeki oran göstergelerini değiştirir. Bulgular, teşhis
          ve tedavi planı yıllıklandırılmış esasa göre derlenmiştir; bantlı yargılar dönemsel değerle
          verilmez.
        </Notice>
      )}
      <OzetKunye view={view} />
      <OzetBakis view={{ ...view, glance }} />
      <OzetBulgular view={view} />
      <OzetTeshis view={view} />
      <OzetTedavi view={view} />
      <OzetKalite view={view} />
      <HesapBazliTaramaBaglantisi runId={runId} />
    </>
  );
}

const SOURCE_TONES = { var: 'success', kismi: 'warning', eksik: 'neutral', kilitli: 'neutral' } as const;

function OzetKunye({ view: { company, run, previousLabel, sources } }: ViewProps) {
  // An absent NACE code leaves a falsy entry that filter(Boolean) removes before the join, so no
  // doubled separator appears. The previous period is always mentioned, even if only to say that
  // it has no analysis.
  const facts = [
    companyLabel(company),
    `${run.periodLabel} · sürüm ${run.runNo}`,
    company.naceCode && `NACE ${company.naceCode}`,
    previousLabel ? `önceki dönem ${previousLabel}` : 'önceki dönem analizi yok',
  ];
  return (
    <section aria-label="Künye ve veri durumu" className="flex flex-wrap items-center gap-2 text-sm">
      <p className="mr-auto text-muted">{facts.filter(Boolean).join(' · ')}</p>
      {sources.map(({ key, title, status, detail, route }) => (
        <GuardedLink key={key} to={route} className="rounded-full">
          <StatusBadge
            tone={SOURCE_TONES[status]}
            label={`${title}: ${SUMMARY_DATA_STATUS_LABELS[status]}`}
            description={detail}
          />
        </GuardedLink>
      ))}
    </section>
  );
}

/**
 * Contradictions and estimated items keep their headings when empty, since "none found" is itself
 * worth telling. Checks, gaps and notes disappear instead; their length is tested first, so their
 * empty emptyText is never reached. A gap gets a link only if it names a screen.
 */
function OzetKalite({ view: { quality, gaps, run } }: ViewProps) {
  const { contradictions, unverifiedParameters, estimatedItems, checks, notes } = quality;
  return (
    <Card
      title="Çelişkiler ve veri kalitesi"
      description="Hangi sayıya ne kadar güvenilebileceğini gösterir."
      className="break-inside-avoid"
    >
      <Headed title="Çelişkiler">
        <BulletList items={contradictions} emptyText="Gösterge blokları arasında çelişki tespit edilmedi." />
      </Headed>
      {unverifiedParameters && (
        <Notice tone="warning">
          {unverifiedParameters}{' '}
          <ScreenLink screen="yasal-parametreler" runId={run.id}>
            Parametreler
          </ScreenLink>
        </Notice>
      )}
      <Headed title="Tahmini ve kısmi işaretli kalemler">
        <BulletList
          items={estimatedItems}
          emptyText="Tek bakışta göstergelerinde tahmini veya kısmi değer yok."
        />
      </Headed>
      {checks.length > 0 && (
        <Headed title="Veri kalitesi kontrolleri">
          <BulletList items={checks} emptyText="" />
        </Headed>
      )}
      {gaps.length > 0 && (
        <Headed title="Özete giremeyen bölümler">
          <ul className="grid list-disc gap-1 pl-5 marker:text-muted">
            {gaps.map(({ section, label, reason, where }) => (
              <li key={section}>
                {label}: {reason} {where && <ScreenLink screen={where} runId={run.id} />}
              </li>
            ))}
          </ul>
        </Headed>
      )}
      {notes.length > 0 && <BulletList items={notes} emptyText="" />}
    </Card>
  );
}
