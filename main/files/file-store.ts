import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { ZvError } from '#shared/errors/zv-error.ts';
import { formatNumber } from '#shared/text/display.ts';
import type { Db } from '../db/connection.ts';
import { type RepoContext, saveWithHistory } from '../db/history/save.ts';
import { newId } from '../db/ids.ts';
import { uploadedFiles } from '../db/schema/index.ts';
import { findUploadedFileBySha, type UploadedFileRow } from '../db/stores/uploaded-files.ts';
import { type FileKind, sniffFile } from './sniff.ts';

const BYTES_PER_MB = 1024 * 1024;
const LONGEST_NAME = 255;

/** A record id in Crockford's alphabet, a dot and an extension. */
export const STORAGE_KEY_PATTERN = /^[0-9A-HJKMNP-TV-Z]{26}\.[a-z0-9]{2,5}$/;

export interface NewFile {
  buffer: Uint8Array;
  /** A folder before it is dropped. */
  originalName: string;
  purpose: string;
  allowedKinds: readonly FileKind[];
  maxBytes: number;
  companyId?: string | null;
  periodId?: string | null;
}

type StoredFile = Pick<UploadedFileRow, 'storageKey'>;

/** Keeps the files that users hand to the program, each content once for a purpose and company. */
export class FileStore {
  readonly rootDir: string;
  readonly #ownFolders = new Map<Db, string>();

  constructor(rootDir: string) {
    this.rootDir = rootDir;
  }

  /** From now on files saved through that database go to the folder. */
  attach({ db }: { db: Db }, folder: string): void {
    this.#ownFolders.set(db, folder);
  }

  detach({ db }: { db: Db }): void {
    this.#ownFolders.delete(db);
  }

  klasorOf({ db }: { db: Db }): string {
    return this.#ownFolders.get(db) ?? this.rootDir;
  }

  /**
   * Stores the file within the caller's transaction; gives the row of a content that is already there. A stored file that
   * was lost or damaged on the disk is whole again when somebody brings it anew.
   */
  save(repo: RepoContext, file: NewFile): UploadedFileRow {
    const { buffer, purpose, companyId = null, periodId = null } = file;
    const { mime, extension } = acceptedKind(file);
    const sha256 = createHash('sha256').update(buffer).digest('hex');
    const folder = this.klasorOf(repo);
    const known = findUploadedFileBySha(repo.db, purpose, sha256, companyId);
    if (known) {
      const path = this.#pathOf(known, folder);
      if (!holds(path, buffer)) write(path, buffer);
      return known;
    }

    const id = newId();
    const storageKey = `${id}.${extension}`;
    write(join(folder, storageKey), buffer);
    const row = {
      companyId,
      periodId,
      purpose,
      originalName: lastPart(file.originalName),
      storageKey,
      sha256,
      sizeBytes: buffer.byteLength,
      mime,
      uploadedBy: repo.userId,
    };
    return saveWithHistory(uploadedFiles, row, repo, null, { createId: id });
  }

  read(file: StoredFile): Buffer {
    return readFileSync(this.#pathOf(file, this.rootDir));
  }

  /** Where the file lies; one that is missing belongs into the given folder. */
  #pathOf({ storageKey }: StoredFile, missingFrom: string): string {
    if (!STORAGE_KEY_PATTERN.test(storageKey))
      throw new ZvError('IC_HATA', 'Dosya deposu anahtarı geçersiz.');
    const folders = [this.rootDir, ...this.#ownFolders.values()];
    const folder = folders.find((candidate) => existsSync(join(candidate, storageKey))) ?? missingFrom;
    return join(folder, storageKey);
  }
}

function write(path: string, buffer: Uint8Array): void {
  try {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, buffer);
  } catch (error) {
    // On a full disk its beginning would stay.
    rmSync(path, { force: true });
    throw error;
  }
}

function holds(path: string, buffer: Uint8Array): boolean {
  try {
    return readFileSync(path).equals(buffer);
  } catch {
    return false;
  }
}

function acceptedKind({ buffer, allowedKinds, maxBytes }: NewFile) {
  if (!buffer.byteLength) throw new ZvError('DOGRULAMA', 'Seçilen dosya boş.');
  if (buffer.byteLength > maxBytes) {
    const limit = formatNumber(maxBytes / BYTES_PER_MB, 1).replace(/,0$/, '');
    throw new ZvError('DOGRULAMA', `Dosya boyutu ${limit} MB sınırını aşıyor.`);
  }
  const sniffed = sniffFile(buffer);
  if (sniffed && allowedKinds.includes(sniffed.kind)) return sniffed;
  throw new ZvError(
    'DOGRULAMA',
    'Dosyanın içeriği beklenen türde değil. Uzantısı değiştirilmiş veya bozuk bir dosya seçilmiş olabilir.',
  );
}

/** Names come from this computer and from archives of others, so either slash parts them. */
const lastPart = (path: string) => (path.split(/[\\/]/).at(-1) ?? '').slice(0, LONGEST_NAME);
