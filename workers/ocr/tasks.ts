import { createWorker, type LoggerMessage, OEM, PSM, type Worker } from 'tesseract.js';
import type { Tasks } from '../serve-task.ts';

export interface OcrInput {
  /** Picture files; the engine knows their kinds. */
  pages: readonly Uint8Array[];
  languages: readonly string[];
  languageDir: string;
}

export interface OcrResult {
  /** The pages' texts, parted by a form feed on a line of its own. */
  text: string;
  /** How sure the engine is, from 0 to 100; null without a page. */
  confidence: number | null;
  pages: number;
}

type ReportStep = (step: string, progress: number) => void;

async function startEngine(
  { languages, languageDir }: OcrInput,
  logger: (message: LoggerMessage) => void,
): Promise<Worker> {
  const { promise: failure, reject } = Promise.withResolvers<never>();
  // Without the handler the engine throws where nobody catches, and waits forever for unreadable data.
  const options = {
    langPath: languageDir,
    gzip: true,
    cacheMethod: 'none',
    // The engine that is shipped; without this a smaller one may be asked for.
    legacyCore: true,
    logger,
    errorHandler: (error: unknown) => reject(new Error(String(error))),
  };
  failure.catch(() => {});
  return Promise.race([createWorker([...languages], OEM.LSTM_ONLY, options), failure]);
}

export const ocrTasks = {
  async recognize(input: OcrInput, report: ReportStep): Promise<OcrResult> {
    const { pages } = input;
    report('OCR motoru hazırlanıyor', 0);
    const texts: string[] = [];
    let confidence = 0;
    const engine = await startEngine(input, ({ status, progress }) => {
      if (status !== 'recognizing text') return;
      const step = `OCR: sayfa ${texts.length + 1} / ${pages.length} okunuyor`;
      report(step, (texts.length + (progress || 0)) / pages.length);
    });
    // Taken for one block of text, a form with ruled lines gives next to nothing; a column gives its lines.
    await engine.setParameters({ tessedit_pageseg_mode: PSM.SINGLE_COLUMN });
    for (const page of pages) {
      // The declared types leave out byte arrays, which the engine takes like a buffer.
      const { data } = await engine.recognize(Buffer.from(page.buffer, page.byteOffset, page.byteLength));
      texts.push(data.text);
      confidence += data.confidence;
    }
    return {
      text: texts.join('\n\f\n'),
      confidence: Math.round(confidence / pages.length),
      pages: pages.length,
    };
  },
} satisfies Tasks;
