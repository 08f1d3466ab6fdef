/*
 * Puts the items of the companies' active files into one table and gathers the warnings that
 * belong beside it. Each file's detail is built in turn, its items become rows through itemRow,
 * and its open points become warnings. The columns and the rows meet only through their keys, so
 * the two have to change together.
 */
import { setImmediate } from 'node:timers/promises';
import type { YmmDosyaDetay } from '#shared/contracts/uyum/ymm.ts';
import { withPauses } from '#shared/data/steps.ts';
import type { ReportCell, TableSection } from '#shared/rapor/document.ts';
import { YMM_DOC_STATE_LABELS } from '#shared/uyum/ymm/files.ts';
import type { Access } from '../../analiz/context/records.ts';
import { listYmmFiles } from '../../db/stores/uyum/ymm.ts';
import { buildDosyaDetay, isRunning } from './detail.ts';

/**
 * Only null becomes a missing cell with its note; a declared zero is printed as an amount.
 */
const amount = (minor: number | null, note: string): ReportCell =>
  minor ?? { value: null, status: 'eksik', note };

type Item = Pick<YmmDosyaDetay['items'][number], 'kalemAd' | 'record' | 'result' | 'evaluation'>;

/** An item that isn't in the file has no row. */
export const itemRow = ({ kalemAd, record, result, evaluation }: Item): Record<string, ReportCell>[] =>
  record && evaluation
    ? [
        {
          item: kalemAd,
          declared: amount(record.declaredMinor, 'Beyannamedeki tutar girilmedi.'),
          result: result.module ? amount(result.amountMinor, result.note ?? result.basis) : undefined,
          difference: evaluation.differenceMinor ?? undefined,
          paper: record.docRef ?? YMM_DOC_STATE_LABELS[record.docState],
          verdict: evaluation.label,
        },
      ]
    : [];

/**
 * The keys are the ones itemRow writes. The column for the file isn't among them, as ymmItemTable
 * adds it in front.
 */
export const ITEM_COLUMNS: TableSection['columns'] = [
  { key: 'item', label: 'Kalem', weight: 2.4 },
  { key: 'declared', label: 'Beyanname', type: 'para', weight: 1.3 },
  { key: 'result', label: 'Modül sonucu', type: 'para', weight: 1.3 },
  { key: 'difference', label: 'Fark', type: 'para', weight: 1.2 },
  { key: 'paper', label: 'Belge', weight: 1.5 },
  { key: 'verdict', label: 'Durum', weight: 1.2 },
];

/** The items of the companies' files as they stand, for the report that goes to the adviser, and what is open in them. */
export async function ymmItemTable(
  ctx: Access,
  companyIds: readonly string[],
  today: string,
): Promise<{ section: TableSection; warnings: string[] }> {
  const rows: Record<string, ReportCell>[] = [];
  const warnings: string[] = [];
  for (const file of listYmmFiles(ctx.db, { companyIds, statuses: ['aktif'] })) {
    // Between the steps of a long calculation setImmediate lets the event loop serve other
    // requests.
    const detail = await withPauses(buildDosyaDetay(ctx, file, today), setImmediate);
    const name = `${detail.companyName} · ${file.title}`;
    for (const row of detail.items.flatMap(itemRow)) rows.push({ file: name, ...row });
    // A file that is no longer running keeps its rows in the table but raises no warnings.
    if (isRunning(file)) warnings.push(...detail.attention.map((line) => `${name}: ${line}`));
  }
  const section: TableSection = {
    type: 'table',
    heading: 'YMM dosyalarının kalemleri',
    sheetName: 'YMM kalemleri',
    landscape: true,
    columns: [{ key: 'file', label: 'Dosya', weight: 2 }, ...ITEM_COLUMNS],
    rows,
  };
  return { section, warnings };
}
