/*
 * Shows the newest analyses as a list, each with its scores, the spread of its ratios over the
 * bands and its most effective moves. The data arrives ready in the card of the overview summary;
 * nothing is fetched or sorted here. Opening an item first changes the company and period of the
 * whole app and only then navigates, so the scores' screen and the top bar agree.
 */
import { useNavigate } from '@tanstack/react-router';
import { bandKey } from '#kit/figures/bands.ts';
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { ratioCountSentence } from '#shared/oran/count-sentence.ts';
import { gainText } from '#shared/oran/health/score-texts.ts';
import { BAND_LABELS, type OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { OranAdi } from '../../analiz/oran/oran-adi.tsx';
import { useAppContext } from '../../app/context/app-context.ts';
import { OpenSummaryLink } from '../../app/links/open-summary-link.tsx';
import { useCanOpen } from '../../app/links/use-links.ts';
import { ItemTitle, Panel } from '../panel.tsx';

type Analysis = OverviewSummary['analysis']['items'][number];

/**
 * The share of analysed companies is described only when there are several: with 3 of 5 the text
 * reads "3 / 5", while for a single company the description is false.
 */
export function AnalysisPanel({ card }: { card: OverviewSummary['analysis'] }) {
  const { items, analyzedCompanies, totalCompanies } = card;
  return (
    <Panel
      {...card}
      title="Son analizler"
      description={
        totalCompanies > 1 &&
        `Analizi olan şirket: ${analyzedCompanies} / ${totalCompanies}; en yeni analizler önde.`
      }
    >
      <ul className="divide-y">
        {items.map((item) => (
          <AnalysisItem key={item.runId} item={item} />
        ))}
      </ul>
    </Panel>
  );
}

/**
 * The title opens the scores only if the link's path is open to the user; otherwise onOpen is
 * false. Scores, bands and moves are still shown then, since they come with the summary.
 */
function AnalysisItem({ item }: { item: Analysis }) {
  const {
    companyId,
    companyName,
    runId,
    periodId,
    periodLabel,
    runNo,
    finishedAt,
    health,
    confidence,
    topMoves,
    link,
  } = item;
  const navigate = useNavigate();
  const { setCompanyId, setPeriodId } = useAppContext();
  const opens = useCanOpen()(link.path);
  // The scores' screen shows one company, so it is selected from "Tüm şirketler" too.
  const openScores = async () => {
    // The switch of company can be refused, and then neither the period nor the screen may change.
    // It has to come before setPeriodId, because a period belongs to one company and would not fit
    // the one selected before.
    if (!(await setCompanyId(companyId))) return;
    setPeriodId(periodId);
    // A link without search values navigates with an empty object, so the search part is set
    // explicitly in either case.
    await navigate({ to: link.path, search: link.search ?? {} });
  };
  return (
    <li className="grid grid-cols-[minmax(0,5fr)_minmax(0,4fr)] gap-x-8 gap-y-2 py-3 first:pt-0 last:pb-0">
      <div className="grid content-start gap-2">
        <div className="flex items-start justify-between gap-6">
          <div className="min-w-0 font-medium">
            <ItemTitle onOpen={opens && (() => void openScores())} hint="Sağlık ve güven skorunu aç">
              {companyName}
            </ItemTitle>
            <p className="font-normal text-muted text-xs">{`${periodLabel} · sürüm ${runNo} · ${formatDateTime(finishedAt)}`}</p>
          </div>
          <dl className="flex shrink-0 gap-6">
            {Object.entries({ 'Sağlık skoru': health, 'Güven skoru': confidence }).map(([label, score]) => (
              <div key={label}>
                <dt className="text-muted text-xs">{label}</dt>
                <dd className="font-semibold text-xl">
                  <Figure value={score} format="integer" />
                </dd>
              </div>
            ))}
          </dl>
        </div>
        <BandChips item={item} />
      </div>
      <div className="grid content-start justify-items-start gap-1">
        {topMoves.length > 0 && <h4 className="font-medium text-muted text-xs">En etkili hamleler</h4>}
        <ol className="grid gap-1">
          {topMoves.map(({ ratioCode, ratioName, move, estimatedGain }) => (
            <li key={ratioCode}>
              <OranAdi code={ratioCode} runId={runId}>
                {ratioName}
              </OranAdi>
              : {move} <span className="whitespace-nowrap text-muted">({gainText(estimatedGain)})</span>
            </li>
          ))}
        </ol>
        <OpenSummaryLink item={item} />
      </div>
    </li>
  );
}

/**
 * Explains the two groups that say nothing about how good a ratio is. The type is Partial, so a
 * lookup with another band gives undefined and that badge gets no description.
 */
const UNBANDED_TEXTS: Readonly<Partial<Record<string, string>>> = {
  BANTSIZ: 'Değeri hesaplandı ama bu oran için eşik bandı atanmadı',
  UYGULANMAZ: 'Oranın tabanı bu işletmede yok; oran puana katılmaz',
};

/**
 * One badge is drawn for each entry of bands, in the order given. A band for which bandKey returns
 * null is passed as undefined, so its badge has no band colour but keeps its label and count. The
 * sentence below sets the calculated ratios against all ratios, which the badges alone don't tell.
 */
function BandChips({ item: { bands, ratioCount, calculatedCount } }: { item: Analysis }) {
  return (
    <>
      <ul aria-label="Oran bant dağılımı" className="flex flex-wrap gap-1.5">
        {bands.map(({ band, count }) => (
          <li key={band}>
            <StatusBadge
              band={bandKey(band) ?? undefined}
              label={`${BAND_LABELS[band]}: ${count}`}
              description={UNBANDED_TEXTS[band]}
            />
          </li>
        ))}
      </ul>
      <p className="text-muted text-xs">{ratioCountSentence(ratioCount, calculatedCount)}</p>
    </>
  );
}
