/*
 * Makes two cards from stored analysis data: the latest run of each company with its scores and
 * ratio bands, and the state of the imported data. The runs come from the caller, which has
 * already read them for the companies in view; scores and ratios are then fetched in one query
 * each for the runs that are shown. Both cards first check whether the analysis module is closed,
 * then tell an empty state from a filled one. Nothing is calculated anew here: figures are parsed
 * from stored JSON and marked if the books have moved on.
 */
import { NOT_APPLICABLE_BAND_CODE } from '#shared/analiz/bands.ts';
import { settledFigure } from '#shared/money/settled.ts';
import type { HealthMove } from '#shared/oran/health/health-score.ts';
import { judgedBand } from '#shared/oran/health/judged-band.ts';
import { filled, locked, step, waiting, waitingFigure } from '#shared/ozet/overview/card-state.ts';
import { BAND_ORDER, type OverviewSummary } from '#shared/ozet/overview/cards.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import { outdatedByBooks } from '../../../analiz/runs/awaited-books.ts';
import type { AnalysisRunRow } from '../../../db/stores/analiz/analysis-runs.ts';
import { veriOzetiOf } from '../../../db/stores/analiz/data-summary.ts';
import {
  listFinancialScoresForRuns,
  listRatioResultsForRuns,
  type RatioResultRow,
} from '../../../db/stores/analiz/run-results.ts';
import { storedBands } from '../../../oran/ratios/stored-ratio.ts';
import { BOOK_SCREEN, haveNoTrialBalance, type LatestRuns, type OverviewView } from './view.ts';

const ANALYSIS_LIMIT = 6;
const MOVE_COUNT = 3;

type Card = OverviewSummary['analysis'];

/**
 * Counts the ratios of one run by band, in the order of BAND_ORDER and without empty bands. Of
 * three rows, one with a value, one without and one not applicable without a value, ratioCount is
 * 3 and calculatedCount 1.
 */
function bandSummaryOf(rows: readonly RatioResultRow[]) {
  const keyOf = (row: RatioResultRow) => {
    // This test has to come first: a ratio that doesn't apply would otherwise be counted as 'YOK'
    // when its value is null. A row with a value but no judged band becomes 'BANTSIZ'.
    if (row.band === NOT_APPLICABLE_BAND_CODE) return row.band;
    const judged = judgedBand({ group: row.ratioGroup, band: row.band, bands: storedBands(row) });
    return row.value === null ? 'YOK' : (judged ?? 'BANTSIZ');
  };
  return {
    bands: BAND_ORDER.map((band) => ({
      band,
      count: rows.filter((row) => keyOf(row) === band).length,
    })).filter(({ count }) => count),
    ratioCount: rows.length,
    calculatedCount: rows.filter(({ value }) => value !== null).length,
  };
}

/**
 * Gives undefined when there is no JSON or no figure in it, which scoreFigure turns into a waiting
 * figure.
 */
const storedFigure = (json: string | null | undefined): FigureDto | undefined =>
  storedJson<{ figure: FigureDto }>(json ?? null)?.figure;

/**
 * Expects runs to hold at most one entry for each company id. A company without a run is left out
 * of the items but still counts in totalCompanies.
 */
export function analysisCard({ ctx: { db }, companies, closed }: OverviewView, runs: LatestRuns): Card {
  if (closed.analiz) return { ...locked(closed.analiz), items: [], analyzedCompanies: 0, totalCompanies: 0 };
  // A run without an end time is placed by its start, so the sort has a text to compare in either
  // case.
  const timeOf = ({ run }: { run: AnalysisRunRow }) => run.finishedAt ?? run.startedAt;
  const analysed = companies
    .flatMap(({ id, name, status }) => {
      const run = runs.get(id)?.run;
      return run ? { run, companyName: name, isClosed: status === 'kapali' } : [];
    })
    .sort((a, b) => timeOf(b).localeCompare(timeOf(a)));
  // Cut before the scores and ratios are read, so the queries stay small. With 9 analysed
  // companies 6 items are shown, while analyzedCompanies still says 9.
  const shown = analysed.slice(0, ANALYSIS_LIMIT);
  const runIds = shown.map(({ run }) => run.id);
  const scores = listFinancialScoresForRuns(db, runIds);
  const ratios = Map.groupBy(listRatioResultsForRuns(db, runIds), ({ runId }) => runId);
  return {
    ...(analysed.length
      ? filled()
      : haveNoTrialBalance(companies)
        ? waiting(
            'Tek taraflı defterde mizan olmadığı için sağlık ve güven skoru hesaplanmaz.',
            step(
              'Hesap özetini açın',
              'Kazanç, KDV ve geçici vergi defter kayıtlarından hesaplanır; eksik kayıtları oradan girin.',
              BOOK_SCREEN,
            ),
          )
        : waiting(
            'Analiz çalıştırılmadığı için sağlık ve güven skoru hesaplanmadı.',
            step(
              'Mizan yükleyin',
              'Veri > Belgeler > Belge yükle ekranında mizan, bilanço çıktısı veya beyanname yükleyip analizi başlatın.',
              '/veri/belge-yukle',
            ),
          )),
    analyzedCompanies: analysed.length,
    totalCompanies: companies.length,
    items: shown.map(({ companyName, isClosed, run }) => {
      const { id: runId, companyId, periodId, periodLabel, runNo, finishedAt, confidenceJson } = run;
      const score = scores.get(runId);
      // Asked once for each run and applied to both scores, so health and confidence can't
      // disagree on whether the books have changed since.
      const outdated = outdatedByBooks(db, run);
      // A missing record gives a waiting figure that names what is lacking, not a zero that would
      // read as a score.
      const scoreFigure = (json: string | null | undefined, name: string) => {
        const stored = storedFigure(json);
        return stored
          ? settledFigure(stored, outdated)
          : waitingFigure(`${name} kaydı bulunamadı.`, [name], 'puan');
      };
      return {
        companyId,
        companyName,
        isClosed,
        runId,
        periodId,
        periodLabel,
        runNo,
        finishedAt,
        health: scoreFigure(score?.detailJson, 'Sağlık puanı'),
        confidence: scoreFigure(confidenceJson, 'Güven skoru'),
        topMoves: (parseWireJson<HealthMove[]>(score?.topMovesJson ?? null) ?? []).slice(0, MOVE_COUNT),
        ...bandSummaryOf(ratios.get(runId) ?? []),
        link: { path: '/analiz/saglik-skoru', search: { calistirma: runId } },
      };
    }),
  };
}

export function veriSagligiKarti({
  ctx,
  scope,
  companies,
  closed,
}: OverviewView): OverviewSummary['veriSagligi'] {
  // The zero values for the locked and the companyless card. The filled card spreads them too, for
  // the link, so its real values must come after the spread.
  const empty = {
    sirketSayisi: 0,
    sonAktarim: null,
    bayatSayisi: 0,
    analizBekleyenSayisi: 0,
    link: { path: '/veri/saglik' },
  };
  if (closed.analiz) return { ...locked(closed.analiz), ...empty };
  // Has to come before the query: without companies there is nothing to import, and the hint
  // should point to adding one.
  if (!companies.length)
    return {
      ...waiting(
        'Henüz şirket yok; veri sağlığı şirket eklenince görünür.',
        step('Şirket ekleyin', 'Veri aktarımı için önce bir şirket ekleyin.', '/veri/sirketler'),
      ),
      ...empty,
    };
  // An undefined scope is passed as null. The counts are of periods, whereas sirketSayisi counts
  // companies.
  const { sonAktarim, bayatDonem, analizBekleyenDonem } = veriOzetiOf(ctx.db, scope ?? null);
  return {
    ...filled(
      sonAktarim
        ? null
        : 'Kapsamdaki şirketlerde henüz kaynaktan aktarım yapılmadı; Veri > Kaynaklar ekranından aktarın.',
    ),
    ...empty,
    sirketSayisi: companies.length,
    sonAktarim,
    bayatSayisi: bayatDonem,
    analizBekleyenSayisi: analizBekleyenDonem,
  };
}
