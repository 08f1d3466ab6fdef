import type { OcrInput, OcrResult } from '#workers/ocr/tasks.ts';
import type { PageImage } from '#workers/parse/pdf/gray-image.ts';
import type { ParseOptions } from '../../runtime/threads/parse-worker-client.ts';
import { runThread, threadFile } from '../../runtime/threads/run-thread.ts';
import { TaskCancelledError, TaskFailedError } from '../../runtime/threads/task-errors.ts';
import { resolveTessdataDir } from './language-data.ts';

const FAILED_MESSAGE =
  'Sayfa görüntüleri okunamadı. Daha net bir tarama yükleyin ya da tutarları elle girin.';

export interface OcrOptions extends ParseOptions {
  /** As the engine calls them: "tur", "eng". */
  languages: readonly string[];
}

/** Reads the text of page images, one after the other, on a thread that ends when the signal says so. */
export async function runOcr(
  images: readonly Pick<PageImage, 'data'>[],
  { languages, ...options }: OcrOptions,
): Promise<OcrResult> {
  if (!images.length) return { text: '', words: [], confidence: null, pages: 0 };
  const input: OcrInput = {
    pages: images.map(({ data }) => data),
    languages,
    languageDir: resolveTessdataDir(languages),
  };
  try {
    const result = await runThread({
      ...options,
      file: threadFile('workers/ocr/thread.ts', 'ocr-worker'),
      task: 'recognize',
      input,
      lostMessage: 'OCR iş parçacığı beklenmedik biçimde sonlandı (kod ',
    });
    // The task of that name gave it.
    return result as OcrResult;
  } catch (error) {
    if (error instanceof TaskCancelledError || !(error instanceof Error)) throw error;
    throw new TaskFailedError(FAILED_MESSAGE, error.name, error.message);
  }
}
