import { chmodSync, lstatSync, readdirSync, rmdirSync, unlinkSync } from 'node:fs';
import { join } from 'node:path';
import { normalizeYol } from './folders.ts';

/** What resisted, and the file system's code for it. */
export interface KalanOge {
  yol: string;
  kod: string | null;
}

export interface SilmeSonucu {
  /** Removed files, links and folders. */
  silinen: number;
  kalan: KalanOge[];
  /** Left on purpose. */
  atlanan: string[];
}

export interface SilmeSecenekleri {
  /** Never deleted. */
  koru?: readonly string[];
  /** Attempts for each removal. */
  deneme?: number;
  bekleMs?: number;
  uyku?(ms: number): void;
  /** How long all removals together may wait for other programs. */
  toplamBekleMs?: number;
  islemler?: { unlink(path: string): void; rmdir(path: string): void };
  /** Which of the folder's own entries may go. */
  izinli?(name: string): boolean;
}

/** Other programs let go of a file after a while: virus scanners, indexing services. */
const YENIDEN_DENENEBILIR = new Set(['EBUSY', 'EPERM', 'EACCES', 'ENOTEMPTY', 'EMFILE', 'ENFILE']);
const READ_ONLY_CODES = new Set(['EPERM', 'EACCES']);
const WRITABLE = 0o666;

const sleep = (ms: number) => void Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);

const codeOf = (error: unknown): string | null =>
  error instanceof Error && 'code' in error && typeof error.code === 'string' ? error.code : null;

/** Empties the folder and leaves the folder itself. What can't be deleted is told, and the rest goes on. */
export function icerigiSil(root: string, options: SilmeSecenekleri = {}): SilmeSonucu {
  const { izinli = () => true } = options;
  const removal = new Removal(options);
  for (const name of removal.entriesOf(root) ?? [])
    if (izinli(name)) removal.remove(join(root, name));
    else removal.result.atlanan.push(join(root, name));
  return removal.result;
}

class Removal {
  readonly result: SilmeSonucu = { silinen: 0, kalan: [], atlanan: [] };
  readonly #guarded: ReadonlySet<string>;
  readonly #options: Required<Omit<SilmeSecenekleri, 'koru' | 'izinli' | 'toplamBekleMs'>>;
  #waitLeft: number;

  constructor({
    koru = [],
    deneme = 12,
    bekleMs = 250,
    uyku = sleep,
    toplamBekleMs = 30_000,
    islemler = { unlink: unlinkSync, rmdir: rmdirSync },
  }: SilmeSecenekleri) {
    this.#guarded = new Set(koru.map(normalizeYol));
    this.#options = { deneme, bekleMs, uyku, islemler };
    this.#waitLeft = toplamBekleMs;
  }

  /** Nothing for a folder that isn't there; null for one that can't be read. */
  entriesOf(folder: string): string[] | null {
    try {
      return readdirSync(folder);
    } catch (error) {
      if (codeOf(error) === 'ENOENT') return [];
      this.#keep(folder, error);
      return null;
    }
  }

  /** false when the path is still there. */
  remove(path: string): boolean {
    if (this.#guarded.has(normalizeYol(path))) return false;
    const { unlink, rmdir } = this.#options.islemler;
    try {
      const status = lstatSync(path);
      if (status.isSymbolicLink()) this.#insist(path, () => removeLink(path, { unlink, rmdir }));
      else if (!status.isDirectory()) this.#insist(path, () => unlink(path));
      else {
        const gone = this.entriesOf(path)?.map((name) => this.remove(join(path, name)));
        if (!gone?.every(Boolean)) return false;
        this.#insist(path, () => rmdir(path));
      }
    } catch (error) {
      if (codeOf(error) === 'ENOENT') return true;
      this.#keep(path, error);
      return false;
    }
    this.result.silinen++;
    return true;
  }

  #keep(yol: string, error: unknown): void {
    this.result.kalan.push({ yol, kod: codeOf(error) });
  }

  #insist(path: string, step: () => void): void {
    const { deneme, bekleMs, uyku } = this.#options;
    for (let attempt = 1; ; attempt++)
      try {
        step();
        return;
      } catch (error) {
        const code = codeOf(error) ?? '';
        if (code === 'ENOENT') return;
        if (attempt === 1 && READ_ONLY_CODES.has(code)) makeWritable(path);
        if (!YENIDEN_DENENEBILIR.has(code) || attempt >= deneme || this.#waitLeft <= 0) throw error;
        uyku(bekleMs);
        this.#waitLeft -= bekleMs;
      }
  }
}

/** The link goes, never what it points to. Windows removes links to folders as folders. */
function removeLink(path: string, { unlink, rmdir }: Required<SilmeSecenekleri>['islemler']): void {
  try {
    unlink(path);
  } catch (error) {
    if (codeOf(error) === 'ENOENT') throw error;
    rmdir(path);
  }
}

function makeWritable(path: string): void {
  try {
    chmodSync(path, WRITABLE);
  } catch {
    // The next attempt tells whether it matters.
  }
}
