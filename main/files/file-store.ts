import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { hataKodu } from '#shared/errors/system-errors.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { formatNumber } from '#shared/text/display.ts';
import type { Db } from '../db/connection.ts';
import { type RepoContext, saveWithHistory } from '../db/history/save.ts';
import { newId } from '../db/ids.ts';
import { uploadedFiles } from '../db/schema/index.ts';
import { findUploadedFileBySha, type UploadedFileRow } from '../db/stores/uploaded-files.ts';
import { replaceFile } from './replace-file.ts';
import { type FileKind, sniffFile } from './sniff.ts';

const BYTES_PER_MB = 1024 * 1024;
const LONGEST_NAME = 255;

/** What to do about a stored file that is missing or damaged. */
export const HOW_IT_COMES_BACK =
  'Belgeyi yeniden yükleyin ya da Yönetim > Yedekleme ekranından onu içeren bir yedeği geri yükleyin.';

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
  /** The same content may come as another document, with a name and an uploader of its own. */
  ownRecord?: boolean;
}

export type StoredFile = Pick<UploadedFileRow, 'storageKey' | 'sha256' | 'originalName'>;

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
    const sha256 = digestOf(buffer);
    const folder = this.klasorOf(repo);
    const known = findUploadedFileBySha(repo.db, purpose, sha256, companyId);
    const originalName = lastPart(file.originalName);
    if (known) {
      if (!this.isWhole(known)) replaceFile(this.#pathOf(known, folder), buffer);
      const isSame = known.originalName === originalName && known.uploadedBy === repo.userId;
      if (!file.ownRecord || isSame) return known;
    }

    const id = newId();
    const storageKey = known?.storageKey ?? `${id}.${extension}`;
    if (!known) replaceFile(join(folder, storageKey), buffer);
    const row = {
      companyId,
      periodId,
      purpose,
      originalName,
      storageKey,
      sha256,
      sizeBytes: buffer.byteLength,
      mime,
      uploadedBy: repo.userId,
    };
    return saveWithHistory(uploadedFiles, row, repo, null, { createId: id });
  }

  /** The file as it was stored, or the error that tells how it comes back. */
  read(file: StoredFile): Buffer {
    const bytes = this.#bytesOf(file);
    if (bytes && digestOf(bytes) === file.sha256) return bytes;
    const loss = bytes ? 'dosyasının içeriği diskte bozulmuş' : 'dosyası diskte yok';
    throw new ZvError('BULUNAMADI', `"${file.originalName}" ${loss}. ${HOW_IT_COMES_BACK}`);
  }

  isWhole(file: StoredFile): boolean {
    try {
      this.read(file);
      return true;
    } catch {
      return false;
    }
  }

  #bytesOf(file: StoredFile): Buffer | null {
    try {
      return readFileSync(this.#pathOf(file, this.rootDir));
    } catch (error) {
      if (hataKodu(error) === 'ENOENT') return null;
      throw error;
    }
  }

  /** Where the file lies; one that is missing belongs into the given folder. */
  #pathOf({ storageKey }: Pick<StoredFile, 'storageKey'>, missingFrom: string): string {
    if (!STORAGE_KEY_PATTERN.test(storageKey))
      throw new ZvError('IC_HATA', 'Dosya deposu anahtarı geçersiz.');
    const folders = [this.rootDir, ...this.#ownFolders.values()];
    const folder = folders.find((candidate) => existsSync(join(candidate, storageKey))) ?? missingFrom;
    return join(folder, storageKey);
  }
}

const digestOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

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
