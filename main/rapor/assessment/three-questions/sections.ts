/*
 * Builds the answers to three questions from a report's own content: what changed most, where
 * values are missing, and what work is left. The tables are scanned once, and the same counts feed
 * nelereDikkat and bekleyenIsler, so their numbers agree. bekleyenIsler also reads the document's
 * warnings. A document without tables gets no answers, even if it holds warnings.
 */
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { MISSING_TEXT, normalizeCell } from '#shared/rapor/print/cell-format.ts';
import { numberedTable } from '../numbered-table.ts';
import { neOluyor } from './changes.ts';
import { EN_COK_SATIR, kaynakMetni, type TableReference, tablesOf, UC_SORU_BASLIKLARI } from './tables.ts';

/** The cells of a table that aren't exact. */
interface TableCount {
  bolum: string;
  eksik: number;
  /** Partial or estimated. */
  kismi: number;
  /** The labels of the columns that lack values. */
  sutunlar: Set<string>;
}

/** What is happening, what to watch, what to do: quoted from the report's own cells, nothing calculated anew. */
export function ucSoruBolumleri(document: ReportDocument): ReportSection[] {
  const tables = tablesOf(document);
  if (!tables.length) return [];
  const counts = tables.map(eksikTara);
  return [neOluyor(tables), nelereDikkat(counts), bekleyenIsler(document, counts)];
}

/**
 * Totals are scanned like one more row, so a missing total counts as a missing cell; a table
 * without totals adds nothing.
 */
function eksikTara(reference: TableReference): TableCount {
  const { columns, rows, totals = {} } = reference.table;
  const count: TableCount = { bolum: kaynakMetni(reference), eksik: 0, kismi: 0, sutunlar: new Set() };
  for (const row of [...rows, totals])
    for (const { key, label } of columns) {
      // A cell is counted once, as missing or as inexact. One missing cell, one estimated cell and
      // a missing total in the same column give eksik 2, kismi 1 and a single label in the set.
      const { status } = normalizeCell(row[key]);
      if (status === 'eksik') {
        count.eksik++;
        count.sutunlar.add(label);
      } else if (status !== 'kesin') count.kismi++;
    }
  return count;
}

/**
 * A set keeps the order of insertion, so the labels appear in the order in which the gaps were
 * found.
 */
const sutunMetni = ({ sutunlar }: TableCount): string => [...sutunlar].join(', ');

function nelereDikkat(counts: readonly TableCount[]): ReportSection {
  const heading = UC_SORU_BASLIKLARI.dikkat;
  const lacking = counts.filter(({ eksik }) => eksik > 0);
  if (!lacking.length)
    return {
      type: 'paragraph',
      heading,
      text: 'Bu raporun tablolarında "eksik" işaretli hücre yok; her değer kaynağından geldiği gibi yazılmıştır.',
    };
  // Summed before the rows are cut to EN_COK_SATIR: with nine tables lacking one cell each, the
  // heading says 9 cells in 9 sections above eight rows.
  const cells = lacking.reduce((sum, { eksik }) => sum + eksik, 0);
  return {
    type: 'table',
    heading: `${heading} (${cells} hücre, ${lacking.length} bölüm)`,
    sheetName: heading,
    columns: [
      { key: 'bolum', label: 'Bölüm ve kaynak', weight: 6 },
      { key: 'eksik', label: 'Eksik hücre', type: 'tamsayi', weight: 2 },
      { key: 'sutunlar', label: 'Hangi sütunlar', weight: 5 },
    ],
    rows: lacking
      .slice(0, EN_COK_SATIR)
      .map((count) => ({ bolum: count.bolum, eksik: count.eksik, sutunlar: sutunMetni(count) })),
    source: `Bu raporun kendi tablolarındaki "${MISSING_TEXT}" hücreleri; sayılar hücre sayımıdır.`,
  };
}

const uyariMaddeleri = (sections: readonly ReportSection[]): string[] =>
  sections.flatMap((section) => {
    // Warnings of level 'bilgi' only inform, so they don't become work for the reader.
    if (section.type !== 'warning' || section.level === 'bilgi') return [];
    const [first, ...further] = section.messages;
    // A warning without messages has nothing to quote and is passed over.
    if (!first) return [];
    // The filter drops an absent title, which would otherwise leave a dangling dash after the
    // level.
    const title = [section.level === 'kritik' ? 'Kritik' : 'Uyarı', section.title]
      .filter(Boolean)
      .join(' — ');
    // Only the first message is quoted and the rest are counted: three messages starting with
    // "Ocak" end in "Ocak (+2 madde daha)".
    return [`${title}: ${first}${further.length ? ` (+${further.length} madde daha)` : ''}`];
  });

function bekleyenIsler({ sections }: ReportDocument, counts: readonly TableCount[]): ReportSection {
  const heading = UC_SORU_BASLIKLARI.bekleyen;
  // The order is a ranking, because the cut below keeps the front: warnings, then missing values,
  // then inexact ones. A table with both missing and inexact cells gives two entries.
  const work = [
    ...uyariMaddeleri(sections).map((line) => ({
      is: `Uyarıyı gözden geçirin. ${line}`,
      kaynak: 'Bu raporun uyarı bölümü',
    })),
    ...counts
      .filter(({ eksik }) => eksik > 0)
      .map((count) => ({
        is: `Eksik veriyi tamamlayın (${count.eksik} hücre: ${sutunMetni(count)}).`,
        kaynak: count.bolum,
      })),
    ...counts
      .filter(({ kismi }) => kismi > 0)
      .map(({ kismi, bolum }) => ({
        is: `Kısmi ya da tahmini ${kismi} değeri kaynak belgeyle doğrulayın.`,
        kaynak: bolum,
      })),
  ];
  if (!work.length)
    return {
      type: 'paragraph',
      heading,
      text: 'Bu raporda sizi bekleyen bir iş görünmüyor: uyarı, eksik ya da kısmi değer yok.',
    };
  // The heading admits the cut, so nine entries read "(ilk 8 / 9)"; the sheet name stays free of
  // these numbers.
  return numberedTable({
    heading: work.length > EN_COK_SATIR ? `${heading} (ilk ${EN_COK_SATIR} / ${work.length})` : heading,
    sheetName: heading,
    columns: [
      { key: 'is', label: 'Yapılacak', weight: 9 },
      { key: 'kaynak', label: 'Kaynak', weight: 5 },
    ],
    rows: work.slice(0, EN_COK_SATIR),
    source: 'Bu raporun uyarıları ve eksik / kısmi değerleri; program başka iş uydurmaz.',
  });
}
