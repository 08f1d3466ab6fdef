/*
 * Builds the compliance tests page for a chosen run. The page frame supplies the run, its id
 * drives a single query, and the answer is laid out as summary counts, warnings, one card per test
 * and the balance sections. The counts can leave out tests that do not apply to the company's book
 * type, but the cards below still show every item.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { UyumTestlerView } from '#shared/contracts/uyum/tests.ts';
import { UYUM_TESTLER_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { applicabilityShare, applicabilityTag } from '#shared/uyum/applicability/applicability.ts';
import { complianceApplicabilityCode } from '#shared/uyum/applicability/rows/compliance.ts';
import { COMPLIANCE_STATUS_LABELS } from '#shared/uyum/compliance/status.ts';
import { Answered } from '../../analiz/frame/answered.tsx';
import { KapanisKaliteKarti } from '../../analiz/kapanis/kapanis-kalite-karti.tsx';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useBookType } from '../../app/context/book-type.ts';
import { UyumRunPage } from '../frame/run-page.tsx';
import { AdjustedBalanceCard, CapitalPanel } from './balance-cards.tsx';
import { SmallList } from './parts.tsx';
import { TestCard } from './test-card.tsx';

/**
 * The order here is the order of the cards after the first one. UYGUN has no card of its own, so
 * the three numbers need not add up to the total. The const assertion keeps the codes literal,
 * which lets them index the status labels.
 */
const COUNTED = [
  ['RISKLI', 'Kademeli aksiyon gerektirir.'],
  ['DIKKAT', 'Beyan öncesi kontrol edilmeli.'],
  ['HESAPLANAMADI', 'Eksik parametre veya veri nedeniyle.'],
] as const;

/**
 * The run id is used as key, so choosing another run remounts the content and no component state
 * carries over from the previous one.
 */
export function UyumTestleriPage() {
  return (
    <UyumRunPage
      title="Uyum Testleri"
      description="TTK 376 sermaye kaybı, örtülü sermaye, finansman gider kısıtlaması, kamu ihalesi mali yeterlik ve tecil değerlendirmesi. Her sonuçta dayanak ve kullanılan yasal parametre görünür."
      screen="uyum-testleri"
      degerlendirme={UYUM_TESTLER_REPORT_CODE}
      actions={(run) => (
        <RaporAlDugmesi
          code={UYUM_TESTLER_REPORT_CODE}
          params={runReportParams(run)}
          baslik="Uyum testleri raporu"
        />
      )}
    >
      {({ id }) => <TestlerContent key={id} runId={id} />}
    </UyumRunPage>
  );
}

/**
 * The query hook sits inside a prop but is still called on each render, as React requires. An
 * empty item list gives a notice in place of the test cards, while the balance card, the closing
 * quality card and the disclaimers are rendered regardless. The capital panel needs its data to be
 * present.
 */
function TestlerContent({ runId }: { runId: string }) {
  return (
    <Answered query={useApiQuery('uyum.testler', { runId })} what="Uyum testleri">
      {(view) => (
        <>
          <Counts items={view.items} />
          {view.hasUnverified && (
            <Notice tone="warning">
              Bu sonuçların bir kısmı <strong>kaynağı belirsiz (Doğrulanmalı) yasal parametrelerle</strong>{' '}
              üretildi. Hangi parametreler olduğu her testin altında adıyla yazılıdır. Parametreler
              ekranındaki Doğrulanmalı listesinde dayanaklarını karşılaştırıp onaylayın; sonra analizi yeniden
              başlatın.
            </Notice>
          )}
          {!view.items.length && (
            <Notice>Bu çalıştırmada uyum testi kaydı yok. Analizi yeniden başlatın.</Notice>
          )}
          {view.items.map((item) => (
            <TestCard key={item.id} item={item} view={view} />
          ))}
          {view.capital && <CapitalPanel capital={view.capital} />}
          <AdjustedBalanceCard section={view.adjustedBalance} />
          <KapanisKaliteKarti runId={runId} />
          <SmallList lines={view.disclaimers} />
        </>
      )}
    </Answered>
  );
}

function Counts({ items }: Pick<UyumTestlerView, 'items'>) {
  const bookType = useBookType();
  // Tags run parallel to items, one per index. They stay empty while the book type is unknown or
  // is 'bilanco', and the first card then uses its plain subtitle.
  const tags =
    bookType && bookType !== 'bilanco'
      ? items.map(({ code }) => applicabilityTag(complianceApplicabilityCode(code), bookType))
      : [];
  // With no tags the lookup gives undefined, which differs from 'uygulanmaz', so each item counts.
  // With five items of which one is tagged 'uygulanmaz', the first card shows 4 and the status
  // cards count among those four. Filtering tags or items before this step would break the match
  // by index.
  const applicable = items.filter((_, index) => tags[index]?.status !== 'uygulanmaz');
  return (
    <div className="grid grid-cols-4 gap-3">
      <KpiCard
        title="Uyum testi"
        value={exactCount(applicable.length)}
        subtitle={
          tags.length ? applicabilityShare(tags, 'uyum testi').text : 'Çalıştırmada kayıtlı test sayısı.'
        }
      />
      {COUNTED.map(([wanted, subtitle]) => (
        <KpiCard
          key={wanted}
          title={COMPLIANCE_STATUS_LABELS[wanted]}
          value={exactCount(applicable.filter(({ status }) => status === wanted).length)}
          subtitle={subtitle}
        />
      ))}
    </div>
  );
}
