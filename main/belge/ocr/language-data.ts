import { copyFileSync, existsSync, mkdirSync, statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';

/** What a language looks like in print is missing; the message is for the user. */
export class OcrUnavailableError extends Error {
  override readonly name = 'OcrUnavailableError';
  readonly kullaniciyaGosterilir = true;

  constructor(language: string) {
    super(
      `OCR dil verisi (${language}) bulunamadı; taranmış PDF okunamıyor. Programı yeniden kurun veya tutarları elle girin.`,
    );
  }
}

/** The small models read as well as the large ones; both are on this computer, nothing is fetched. */
const MODELS = ['4.0.0_best_int', '4.0.0'];

function packageFolder(language: string): string | undefined {
  try {
    return dirname(createRequire(import.meta.url).resolve(`@tesseract.js-data/${language}/package.json`));
  } catch {
    return undefined;
  }
}

/** The language's data: in the resources of an installed program, else in its package. */
export function resolveTessdataFile(language: string): string | undefined {
  const folder = packageFolder(language);
  const folders = [
    join(import.meta.dirname, '..', '..', 'resources', 'tessdata'),
    ...(folder ? MODELS.map((model) => join(folder, model)) : []),
  ];
  return folders.map((candidate) => join(candidate, `${language}.traineddata.gz`)).find(existsSync);
}

const sizeOf = (file: string) => statSync(file, { throwIfNoEntry: false })?.size;

/** The engine takes its languages from one folder; packages keep each in its own. */
export function resolveTessdataDir(languages: readonly string[]): string {
  const files = languages.map((language) => {
    const file = resolveTessdataFile(language);
    if (!file) throw new OcrUnavailableError(language);
    return file;
  });
  const [first = ''] = files;
  if (files.every((file) => dirname(file) === dirname(first))) return dirname(first);
  const shared = join(tmpdir(), 'zevra-tessdata');
  mkdirSync(shared, { recursive: true });
  for (const file of files) {
    const copy = join(shared, basename(file));
    if (sizeOf(copy) !== sizeOf(file)) copyFileSync(file, copy);
  }
  return shared;
}
