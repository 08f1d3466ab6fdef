/*
 * Sets the ratios of a stored run beside the sector set that now fits its company and returns one
 * view of them. The company and the period end of the run choose the set. If none fits, the view
 * keeps its shape but carries a message and no rows. Otherwise the stored and the extended ratios
 * go together into the comparison, and a source line is put together from the set and the
 * company's NACE record.
 */
import type { SectorComparisonView } from '#shared/contracts/oran/sektor-kiyas.ts';
import { compareWithSectorSet } from '#shared/oran/sektor/comparison.ts';
import type { SectorDataset } from '#shared/oran/sektor/dataset.ts';
import { countSectorRows } from '#shared/oran/sektor/rows.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { ratioNotesOf } from '../../analiz/runs/ratio-notes.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listRatioResults } from '../../db/stores/analiz/run-results.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { naceSourceViewOf } from '../../sirket/companies/nace-service.ts';
import { extendedRatiosOfRun } from '../ratios/extended-ratios.ts';
import { ratioFromRow } from '../ratios/stored-ratio.ts';
import { sectorSelectionFor } from './company-set.ts';
import { sectorThresholds } from './sector-thresholds.ts';

const DISCLAIMER =
  'Sektör kıyası bilgi amaçlıdır; kredi notu ya da vergi incelemesi sonucu değildir. Sektör değerleri yüklenen veri setinden alınır ve birincil dosyayla karşılaştırılıp doğrulanmalıdır. VDK sektör sapması işareti, oranın sektörün aleyhteki dörtte birinde olduğunu gösterir; Vergi Denetim Kurulunun kendi ölçütü değildir.';

/** A run beside the set that fits its company now, which need not be the one from which it took its bands. */
export function buildSektorKiyas({ db }: { db: Db }, stored: AnalysisRunRow): SectorComparisonView {
  const run = runSummary(db, stored);
  const company = requireCompany(db, stored.companyId);
  const selection = sectorSelectionFor(db, company, run.periodEndDate);
  // The id of this set is held against the one kept in the run's result. With no set on either
  // side both ids are undefined, so such a run isn't called outdated.
  const { sectorSet } = sectorThresholds(db, company, run.periodEndDate);
  const view = {
    state: selection.kind,
    run,
    rerunSuggested: sectorSet?.id !== resultOf(stored).sectorSet?.id,
    ratioNotes: ratioNotesOf(db, stored),
    disclaimer: DISCLAIMER,
  };
  if (selection.kind !== 'var')
    return {
      ...view,
      message: selection.message,
      setLabel: null,
      matchNote: null,
      sourceNote: null,
      rows: [],
      summary: countSectorRows([]),
    };
  // Two of the compared ratios are none that a run stores.
  const ratios = [...listRatioResults(db, stored.id).map(ratioFromRow), ...extendedRatiosOfRun(db, stored)];
  // The order of the spreads counts: the comparison brings setLabel, rows and summary, and the
  // keys written after it win over any of the same name.
  return {
    ...view,
    ...compareWithSectorSet(selection.match, ratios),
    message: null,
    matchNote: selection.match.note,
    sourceNote: `${sourceText(selection.match.set)} ${naceSourceViewOf(db, company).text}`,
  };
}

function sourceText({ source, firmCount }: SectorDataset): string {
  // Missing facts turn into null or false and are filtered out below. firmCount is tested against
  // null because a mere truth test would also drop a count of 0.
  const facts = [
    source.name,
    `dosya ${source.file}`,
    source.publishedAt && `yayın ${formatDate(source.publishedAt)}`,
    `erişim ${formatDate(source.accessedAt)}`,
    firmCount !== null && `${formatInteger(firmCount)} firma`,
  ];
  return `Veri kaynağı: ${facts.filter(Boolean).join(', ')}.`;
}
