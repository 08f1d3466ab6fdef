import type { ReportDocument, TableSection } from '#shared/rapor/document.ts';

export const UC_SORU_BASLIKLARI = {
  ne: 'Ne oluyor?',
  dikkat: 'Neye dikkat etmeli?',
  bekleyen: 'Sizi ne bekliyor?',
} as const;

/** Rows of an answer: it opens the report and leaves the detail to it. */
export const EN_COK_SATIR = 8;

export interface TableReference {
  table: TableSection;
  /** Its place among all sections of the document, from 1. */
  sira: number;
}

export const tablesOf = ({ sections }: ReportDocument): TableReference[] =>
  sections.flatMap((section, index) =>
    section.type === 'table' ? [{ table: section, sira: index + 1 }] : [],
  );

/** How the reader finds a table. */
export const kaynakMetni = ({ table: { heading, sheetName, source }, sira }: TableReference): string =>
  heading || sheetName || source || `Rapor gövdesinin ${sira}. bölümü`;

/** How much a report lists; none for one without tables. */
export function kapsamSatiri(document: ReportDocument): string | null {
  const tables = tablesOf(document);
  if (!tables.length) return null;
  const rows = tables.reduce((sum, { table }) => sum + table.rows.length, 0);
  return `${tables.length} tablo${rows ? `, toplam ${rows} kayıt satırı` : '; listelenecek kayıt yok'}`;
}
