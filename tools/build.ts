// Builds what is shipped: the window with Vite, the main process and its workers as one bundle each, the booklet.
import { cpSync, existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { type Plugin, rolldown } from 'rolldown';
import { build as buildWindow } from 'vite';
import { migrationChecksum } from '#main/db/migrations/run.ts';
import { initialStepSql } from '#main/db/schema/initial-step.ts';
import { builtInChecksum } from '#main/parametre/seed.ts';
import { packagedDecodersDir } from '#workers/parse/pdf/text-layer.ts';
import { FONT_FILES, packagedFontsDir } from '#workers/report/pdf/fonts.ts';
import { addPauses } from './build-pauses.ts';
import { buildBooklet } from './help/booklet.ts';
import { apacheText, type Notice, nodeNotice, noticesFor, noticesText } from './release/notices.ts';
import { filesIn, recognitionFiles } from './release/shipped-files.ts';

const ROOT = join(import.meta.dirname, '..');
const CODE = join(ROOT, 'dist', 'main');
/** The licences of all that is shipped. */
export const NOTICES = join(ROOT, 'dist', 'Lisanslar.txt');
const STAMP = join(ROOT, 'dist', '.yapildi');
const SOURCES = [
  'packages',
  'engine',
  'main',
  'workers',
  'renderer',
  'shell',
  'smoke',
  'tools/help',
  'package-lock.json',
];
/** What runs outside the window: the main process and one entry for each worker. */
export const ENTRIES = {
  main: 'main/main.ts',
  'backup-worker': 'workers/backup/thread.ts',
  'database-worker': 'main/db/check/thread.ts',
  'ocr-worker': 'workers/ocr/thread.ts',
  'parse-worker': 'workers/parse/thread.ts',
  'project-worker': 'main/karar/yatirim/thread.ts',
  'reading-worker': 'main/start/reading/thread.ts',
  'report-worker': 'workers/report/thread.ts',
  'restore-worker': 'main/yedek/restore/thread.ts',
  'sql-worker': 'workers/sql/thread.ts',
};
/** Variables of the build's environment whose values the program carries as written text. */
const MAKER_SETTINGS = [
  'ZEVRA_PAKET_ANAHTARI',
  'ZEVRA_SIFIRLAMA_ANAHTARI',
  'ZEVRA_YAYIN_ANAHTARI',
  'ZEVRA_LOCALDB_PAKETI',
  'ZEVRA_LOCALDB_LISANSI',
  'ZEVRA_SQLCMD_PAKETI',
];

function writtenVariables(): Record<string, string> {
  const schema = migrationChecksum({ sql: initialStepSql() });
  const values = MAKER_SETTINGS.map((name) => [name, process.env[name] ?? '']);
  return Object.fromEntries(
    [...values, ['ZEVRA_SEMA_OZETI', schema], ['ZEVRA_YERLESIK_OZETI', builtInChecksum()]].map(
      ([name, value]) => [`process.env.${name}`, JSON.stringify(value)],
    ),
  );
}

/** The SQL Server client's sign-in to the cloud, 21 MB that it reads at its start and the program never calls. */
const cloudSignIn: Plugin = {
  name: 'no-cloud-sign-in',
  resolveId: (name) => (name.startsWith('@azure/') ? `\0empty:${name}` : null),
  load: (id) => (id.startsWith('\0empty:') ? 'export {};' : null),
};

/** Gives the files whose code stands in the bundle. */
export async function bundleCode(entries: Record<string, string>, folder: string): Promise<string[]> {
  const bundle = await rolldown({
    cwd: ROOT,
    platform: 'node',
    input: entries,
    // Starts files of its own, which it finds beside itself.
    external: ['tesseract.js'],
    plugins: [cloudSignIn],
    transform: { define: writtenVariables() },
    // What a package leaves out on purpose (optional native parts) is not worth a line on every build.
    logLevel: 'silent',
    // `new URL('./file', import.meta.url)` brings the file along.
    experimental: { resolveNewUrlToAsset: true },
  });
  const written = await bundle.write({
    dir: folder,
    format: 'esm',
    entryFileNames: '[name].js',
    minify: false,
  });
  const chunks = written.output.filter((file) => file.type === 'chunk');
  const start = chunks.filter(({ name }) => name === 'open-core').map(({ fileName }) => fileName);
  addPauses(chunks, folder, start);
  return filesIn(written, ROOT);
}

async function bundleWindow(): Promise<string[]> {
  const built = await buildWindow({ configFile: join(ROOT, 'vite.config.ts'), logLevel: 'error' });
  return [built].flat().flatMap((part) => ('output' in part ? filesIn(part, join(ROOT, 'renderer')) : []));
}

/** The fonts that PDF reports embed stand beside the code, with their licence. */
export function copyFonts(codeFolder: string): void {
  for (const file of [...Object.values(FONT_FILES), '../LICENSE'])
    cpSync(join(packagedFontsDir(), file), join(codeFolder, 'fonts', basename(file)));
}

/** So do the decoders that PDFs of fax machines and archives need. */
function copyDecoders(codeFolder: string): void {
  for (const file of readdirSync(packagedDecodersDir()).filter((name) => /jbig2|openjpeg/i.test(name)))
    if (!file.endsWith('.js')) cpSync(join(packagedDecodersDir(), file), join(codeFolder, 'wasm', file));
}

/** What is shipped without standing in a bundle: styles, fonts, decoders, the text recognition's languages. */
function otherNotices(): Notice[] {
  const packages = [
    'tailwindcss',
    'dejavu-fonts-ttf',
    '@tesseract.js-data/tur',
    '@tesseract.js-data/eng',
  ].map((name) => join(ROOT, 'node_modules', name, 'package.json'));
  const decoders = readdirSync(join(CODE, 'wasm')).filter((name) => name.startsWith('LICENSE_'));
  return [
    ...noticesFor(packages),
    // Its package has a licence of its own, for what stands around the data.
    { name: 'Tesseract OCR: tessdata_best (tur, eng)', text: apacheText() },
    ...decoders.map((name) => ({
      name: `pdfjs-dist: ${name.replace('LICENSE_', '')}`,
      text: readFileSync(join(CODE, 'wasm', name), 'utf8').trim(),
    })),
  ];
}

function newestChange(path: string): number {
  const stats = statSync(path);
  if (!stats.isDirectory()) return stats.mtimeMs;
  return Math.max(stats.mtimeMs, ...readdirSync(path).map((name) => newestChange(join(path, name))));
}

export function isBuilt(): boolean {
  if (!existsSync(STAMP)) return false;
  const built = statSync(STAMP).mtimeMs;
  return SOURCES.map((path) => join(ROOT, path)).every(
    (path) => !existsSync(path) || newestChange(path) < built,
  );
}

export async function build(): Promise<void> {
  const started = new Date();
  // The pieces are named for their content: those of earlier builds would stay for good.
  for (const old of [STAMP, CODE]) rmSync(old, { recursive: true, force: true });
  const [code, window, recognition] = await Promise.all([
    bundleCode(ENTRIES, CODE),
    bundleWindow(),
    recognitionFiles(),
    buildBooklet(),
  ]);
  copyFonts(CODE);
  copyDecoders(CODE);
  const node = nodeNotice();
  const notices = [...noticesFor([...code, ...window, ...recognition]), ...otherNotices()];
  writeFileSync(NOTICES, noticesText(node ? [...notices, node] : notices));
  writeFileSync(STAMP, started.toISOString());
}

if (import.meta.main) await build();
