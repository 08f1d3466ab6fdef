import type { Tasks } from '../serve-task.ts';
import { extractPdfText } from './pdf/text-layer.ts';
import { limitSheetsResult, readMatrixSheets, type SheetsInput, type SheetsResult } from './read-sheets.ts';

/** How far a task is; the fraction is null when it can't tell. */
export type ReportStep = (step: string, progress: number | null) => void;

/** What the parse worker does, each in a module of its own. */
export const parseTasks = {
  pdfText({ bytes }: { bytes: Uint8Array }, report: ReportStep): Promise<string> {
    report('PDF metin katmanı okunuyor', 0.1);
    return extractPdfText(bytes);
  },
  async sheets(input: SheetsInput, report: ReportStep): Promise<SheetsResult> {
    report('Dosya okunuyor', 0.1);
    const sheets = await readMatrixSheets(input);
    report('Sayfalar hazırlanıyor', 0.9);
    return limitSheetsResult(sheets, input);
  },
} satisfies Tasks;
export type ParseTasks = typeof parseTasks;
