/*
 * Builds the executive summary of a sector comparison. Without comparison data it names the reason
 * and one step towards filling the gap; otherwise it picks the rows that are unfavourable or
 * flagged for VDK, words them as findings and derives steps from them. Each finding and step links
 * to its row in the same run, and the counts come ready from the view.
 */
import type { SectorComparisonRow, SectorComparisonView } from '../../contracts/oran/sektor-kiyas.ts';
import { SEKTOR_KIYAS_REPORT_CODE } from '../../rapor/codes.ts';
import { buildExecutiveSummary } from '../../rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, maddeOlustur, surumMetni } from '../../rapor/degerlendirme/items.ts';
import {
  type AttentionItem,
  type ExecutiveSummary,
  FINANS,
  MALI_MUSAVIR,
  type SummaryTarget,
} from '../../rapor/degerlendirme/summary.ts';
import { toTurkishLower } from '../../text/folding.ts';
import { isVdkFlagged, sectorValueText } from './rows.ts';

const MOST_STEPS = 3;
const CODE_AND_DATA = 'Şirket kartına NACE kodunu girin ve sektör verisini yükleyin.';

const COMPANY_CARDS = hedef('/veri/sirketler');
const SECTOR_DATA = hedef('/uyum/yasal-parametreler', { parametreler: { sekme: 'sektor' } });

export function sektorKiyasOzeti(view: SectorComparisonView, companyLabel: string): ExecutiveSummary {
  const { run, setLabel, summary } = view;
  const about = {
    kod: SEKTOR_KIYAS_REPORT_CODE,
    konu: 'Sektör kıyası',
    kapsam: `${companyLabel}; dönem ${run.periodLabel}, sürüm ${run.runNo}; sektör seti: ${setLabel ?? 'yok'}; ${surumMetni(run)}.`,
  };
  // Keeps the run's id in the link, so that the reader lands on the figures summarised here and
  // not on those of another run.
  const target = (place: Pick<SummaryTarget, 'satir' | 'referans'>) =>
    hedef('/analiz/sektor-kiyas', { parametreler: { calistirma: run.id }, ...place });
  // A company without a NACE code is sent to the company cards, the other cases to the sector data
  // screen.
  if (view.state !== 'var')
    return buildExecutiveSummary({
      ...about,
      eksikNeden: view.message ?? 'Sektör verisi yüklenmemiş.',
      bulgular: [],
      yol: [
        adimOlustur(view.state === 'nace_yok' ? CODE_AND_DATA : 'Sektör verisini yükleyin.', {
          // Nothing can be entered on the screen of the comparison itself.
          hedef: {
            ...(view.state === 'nace_yok' ? COMPANY_CARDS : SECTOR_DATA),
            referans: 'Sektör verisi durumu',
          },
          sorumlu: FINANS,
        }),
      ],
      dayanak: ['TCMB Sektör Bilançoları'],
    });

  const targetOf = ({ code, name }: SectorComparisonRow) => target({ satir: code, referans: name });
  // A row that is both flagged and unfavourable is taken once. Steps come from the first three of
  // these in the view's order, with no sorting by weight; the findings are not cut to three.
  const notable = view.rows.filter((row) => isVdkFlagged(row) || row.assessment === 'olumsuz');
  const flagged = summary.vdkAdverse ? `, ${summary.vdkAdverse} oranda VDK sektör sapması işareti var` : '';
  return buildExecutiveSummary({
    ...about,
    bulgular: notable.filter(({ firm }) => firm.value !== null).map((row) => itemOf(row, targetOf(row))),
    yol: notable
      .slice(0, MOST_STEPS)
      .map((row) =>
        adimOlustur(`${row.name}: ${kisalt(row.comment)}`, { hedef: targetOf(row), sorumlu: MALI_MUSAVIR }),
      ),
    // Without a single comparison, "nothing stands out" would read as good news.
    ...(!summary.compared && { eksikNeden: 'sektör setindeki oranların hiçbiri şirketle kıyaslanamadı.' }),
    yargiEk: `${summary.compared} oran sektörle kıyaslandı: ${summary.olumlu} olumlu, ${summary.olumsuz} olumsuz${flagged}.`,
    dayanak: [setLabel ?? 'Sektör seti', 'Medyan ve çeyrek sınırları'],
    uyarilar: [...view.ratioNotes, view.disclaimer],
  });
}

/**
 * The VDK flag is tested first and decides the weight: a flagged row is yuksek even if it is also
 * unfavourable. What remains is there for its olumsuz assessment, which is why the second sentence
 * can state that outright.
 */
function itemOf(row: SectorComparisonRow, target: SummaryTarget): AttentionItem {
  const { name, unit, firm, vdk, positionLabel, quartileLabel } = row;
  const head = `${name}: şirket ${sectorValueText(unit, firm.value)};`;
  if (vdk?.adverseDeviation)
    return maddeOlustur(
      'yuksek',
      `${head} ${toTurkishLower(positionLabel)} ve VDK sektör sapması işareti var (${vdk.indicatorTitle}).`,
      { hedef: target, sorumlu: MALI_MUSAVIR },
    );
  // A set without usable quartiles gives no label, and the brackets go with it.
  const quartile = quartileLabel ? ` (${toTurkishLower(quartileLabel)})` : '';
  return maddeOlustur(
    'orta',
    `${head} sektöre göre ${toTurkishLower(positionLabel)}${quartile}, değerlendirme olumsuz.`,
    {
      hedef: target,
    },
  );
}
