import { createWorker, type Line, type LoggerMessage, OEM, type Page, PSM, type Worker } from 'tesseract.js';
import type { PrintedWord } from '#shared/belge/taninma/printed-table.ts';
import { turnedPage } from '../parse/pdf/gray-image.ts';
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
  /** Each page's words and their places. */
  words: PrintedWord[][];
  /** How sure the engine is, from 0 to 100; null without a page. */
  confidence: number | null;
  pages: number;
}

/** Letters are measured with the room above and below them. */
const LETTER_HEIGHT = 1.3;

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

const middleOf = (values: readonly number[]): number =>
  values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] ?? 0;

/** On a page that was laid askew the lines rise or fall to the right. */
const slopeOf = (lines: readonly Line[]): number =>
  middleOf(lines.map(({ baseline: { x0, y0, x1, y1 } }) => (y1 - y0) / Math.max(x1 - x0, 1)));

function wordsOf({ blocks }: Page): PrintedWord[] {
  const lines = (blocks ?? []).flatMap(({ paragraphs }) => paragraphs.flatMap(({ lines: own }) => own));
  const slope = slopeOf(lines);
  // Commas and tall letters change a word's height, but not the page's.
  const heights = lines.flatMap(({ words }) => words.map(({ bbox: { y0, y1 } }) => y1 - y0));
  const size = middleOf(heights) * LETTER_HEIGHT;
  return lines.flatMap(({ words, baseline: { x0, x1, y0, y1 } }) => {
    const height = (slope * (x0 + x1) - (y0 + y1)) / 2;
    return words.map(({ text, bbox }) => ({ text, left: bbox.x0, right: bbox.x1, height, size }));
  });
}

/** Below it a page is more likely to lie on its side than to be blurred. */
const POOR_CONFIDENCE = 75;

/** A page on its side may give a few signs of which the engine is sure. */
const readable = ({ confidence, text }: Page): number => confidence * text.trim().length;

/** Some scanners don't note how the paper lay. */
async function uprightPage(page: Uint8Array, read: (page: Uint8Array) => Promise<Page>): Promise<Page> {
  let best = await read(page);
  for (const quarters of [1, 3, 2] as const) {
    if (best.confidence >= POOR_CONFIDENCE) break;
    const turned = turnedPage(page, quarters);
    const data = turned && (await read(turned));
    if (data && readable(data) > readable(best)) best = data;
  }
  return best;
}

export const ocrTasks = {
  async recognize(input: OcrInput, report: ReportStep): Promise<OcrResult> {
    const { pages } = input;
    report('OCR motoru hazırlanıyor', 0);
    const texts: string[] = [];
    const words: PrintedWord[][] = [];
    let confidence = 0;
    const engine = await startEngine(input, ({ status, progress }) => {
      if (status !== 'recognizing text') return;
      const step = `OCR: sayfa ${texts.length + 1} / ${pages.length} okunuyor`;
      report(step, (texts.length + (progress || 0)) / pages.length);
    });
    // Taken for one block of text, a form with ruled lines gives next to nothing; a column gives its lines.
    await engine.setParameters({ tessedit_pageseg_mode: PSM.SINGLE_COLUMN });
    const read = async (page: Uint8Array): Promise<Page> => {
      // The declared types leave out byte arrays, which the engine takes like a buffer.
      const picture = Buffer.from(page.buffer, page.byteOffset, page.byteLength);
      return (await engine.recognize(picture, {}, { text: true, blocks: true })).data;
    };
    for (const page of pages) {
      const data = await uprightPage(page, read);
      texts.push(data.text);
      words.push(wordsOf(data));
      confidence += data.confidence;
    }
    return {
      text: texts.join('\n\f\n'),
      words,
      confidence: Math.round(confidence / pages.length),
      pages: pages.length,
    };
  },
} satisfies Tasks;
