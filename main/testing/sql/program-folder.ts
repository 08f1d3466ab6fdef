// An accounting program's folder on disk, whose data files a fake server can attach.
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { onTestFinished } from 'vitest';
import { setKaynakTestHooks } from '../../kaynak/runtime.ts';
import type { Router } from '../../router/router.ts';
import { type FakeDatabase, type FakeServer, FakeSqlDriver, type FakeTable } from './fake-server.ts';
import { fakeTools } from './fake-tools.ts';

export const FOLDER_SECRET = 'gizli-parola';
const DATA_FILE_MARK = '\x01\x0f';

export const dataFile = (...tables: FakeTable[]): string => DATA_FILE_MARK + JSON.stringify({ tables });

export const cardTable = (name: string, taxNo: string): FakeTable => ({
  table: 'bilgifirma',
  columns: ['FirmaKodu', 'Adi', 'Vergino', 'Sifre', 'KullaniciAdi'],
  rows: [['F1', name, taxNo, FOLDER_SECRET, 'yonetici']],
});

export const yearTables = (year: number): FakeTable[] => [
  {
    table: 'yevmiye',
    columns: ['Fistar', 'Fisno', 'Gmkod', 'Borclu', 'Alacakli'],
    types: ['datetime', 'varchar', 'varchar', 'decimal', 'decimal'],
    rows: [
      [`${year}-01-02`, '1', '102', 90_000, 0],
      [`${year}-01-02`, '1', '500', 0, 90_000],
      [`${year}-03-10`, '2', '120', 41_250.5, 0],
      [`${year}-03-10`, '2', '600', 0, 41_250.5],
    ],
  },
  {
    table: 'hesplan',
    columns: ['Kod', 'Aciklama'],
    rows: [
      ['102', 'Bankalar'],
      ['120', 'Alıcılar'],
      ['500', 'Sermaye'],
      ['600', 'Yurt İçi Satışlar'],
    ],
  },
];

export const firmFile = (...lines: string[]): string =>
  ['[Genel]', ...lines, `SistemSifresi=${FOLDER_SECRET}`].join('\r\n');

/** Writes the files, by their paths, into a folder that ends with the test. */
export function folderOf(files: Record<string, string | Uint8Array>): string {
  const root = mkdtempSync(join(tmpdir(), 'zv-klasor-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  for (const [path, content] of Object.entries(files)) {
    mkdirSync(dirname(join(root, path)), { recursive: true });
    writeFileSync(join(root, path), content);
  }
  return root;
}

function contentFor(statement: string): FakeDatabase | undefined {
  const path = /FILENAME = N'([^']+)'/.exec(statement)?.[1];
  return path ? JSON.parse(readFileSync(path, 'utf8').slice(DATA_FILE_MARK.length)) : undefined;
}

/** Gives the program a LocalDB, and the folder as the answer to its next dialog. */
export function offerFolder(router: Router, folder: string) {
  const server: FakeServer = { databases: [], contentFor };
  const driver = new FakeSqlDriver(server);
  setKaynakTestHooks(router, { driver, tools: fakeTools(), nextPickedFolder: folder });
  return { server, driver };
}
