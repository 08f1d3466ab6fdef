/*
 * Checks what the template, settings and brand readers give when stored data is missing, malformed
 * or spoiled. Each test opens books of its own, stores values through the usual writers, some of
 * them broken on purpose, and reads them back. The logo tests also need a file store in a fresh
 * folder, because the outcome depends on both the database row and the bytes on disk.
 */
import { rmSync } from 'node:fs';
import { createCanvas } from '@napi-rs/canvas';
import { expect, test } from 'vitest';
import { BUILTIN_TEMPLATE_ID, DEFAULT_TEMPLATE_LAYOUT } from '#shared/rapor/appearance.ts';
import { ALL_REPORTS_CODE } from '#shared/rapor/codes.ts';
import { REPORT_SETTINGS_KEY, SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { pngOf } from '#workers/report/testing/samples.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { reportTemplates, uploadedFiles } from '../../db/schema/index.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { FileStore } from '../../files/file-store.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testFolder } from '../../testing/test-core.ts';
import { readReportBrand } from './brand.ts';
import { readReportSettings } from './settings.ts';
import { resolveTemplate } from './templates.ts';

test('a report takes its own default template, else that of all reports, else the built-in one', () => {
  const { db, repo } = testBooks();
  const template = (reportCode: string, layoutJson: string) =>
    saveWithHistory(
      reportTemplates,
      { name: 'Şablon', moduleId: 'rapor', reportCode, layoutJson, isDefault: true },
      repo,
    );
  expect(resolveTemplate(db, 'mizan').id).toBe(BUILTIN_TEMPLATE_ID);
  // The layout is no JSON, yet the template stays usable: it resolves under its own id with the
  // default layout.
  const general = template(ALL_REPORTS_CODE, 'bozuk');
  // Just the header text survives from this layout. "red;x" is not a "#" with six hex digits, so
  // the color is dropped, and the position comes out as the default one.
  const own = template('mizan', '{"headerText":"Mizan","logoPosition":"ust","color":"red;x"}');

  expect(resolveTemplate(db, 'mizan')).toEqual({
    id: own.id,
    layout: { ...DEFAULT_TEMPLATE_LAYOUT, headerText: 'Mizan' },
  });
  expect(resolveTemplate(db, 'mizan', general.id)).toEqual({
    id: general.id,
    layout: DEFAULT_TEMPLATE_LAYOUT,
  });
  expect(resolveTemplate(db, 'mizan', BUILTIN_TEMPLATE_ID).id).toBe(BUILTIN_TEMPLATE_ID);
  // A template asked for by id that belongs to another report throws, where an absent request
  // would fall back.
  expect(() => resolveTemplate(db, 'kasa', own.id)).toThrow('Seçilen şablon bu rapor için tanımlanmamış.');
  // The table refuses a second default for the same code, so a writer has to clear the earlier one
  // first.
  expect(() => template('mizan', '{}')).toThrow();

  // With its own template archived the report moves on to the general default, but asking for the
  // archived one by id still throws.
  saveWithHistory(reportTemplates, { id: own.id, version: 1, status: 'arsiv', isDefault: false }, repo);
  expect(resolveTemplate(db, 'mizan').id).toBe(general.id);
  expect(() => resolveTemplate(db, 'mizan', own.id)).toThrow(
    'Seçilen şablon bulunamadı veya arşive alınmış.',
  );
});

test('a setting that is malformed falls back by itself and leaves the others', () => {
  const { db, repo } = testBooks();
  const usual = readReportSettings(db);
  expect(usual).toMatchObject({
    defaultFormat: 'pdf',
    fileNamePattern: 'ad_tarih_saat',
    defaultFolder: null,
  });
  // Just the file name pattern is valid here. Signer names are trimmed before they are cut, so a
  // space and 100 letters give 80 letters, not 79.
  putSetting(repo, REPORT_SETTINGS_KEY, {
    excelFormulas: 'true',
    defaultFormat: 'odt',
    fileNamePattern: 'tarih_ad',
    defaultFolder: '',
    signatureBlock: { show: true, preparedBy: ` ${'a'.repeat(100)}`, reviewedBy: '  ', approvedBy: 7 },
  });
  expect(readReportSettings(db)).toEqual({
    ...usual,
    fileNamePattern: 'tarih_ad',
    signatureBlock: { show: true, preparedBy: 'a'.repeat(80), reviewedBy: '', approvedBy: '' },
  });
});

test('a logo that is lost or of another format is left out, and the latter is flagged', () => {
  const { db, repo } = testBooks();
  const files = new FileStore(testFolder());
  const buffer = pngOf(4, 4);
  const logo = files.save(repo, {
    buffer,
    originalName: 'a.png',
    purpose: 'logo',
    allowedKinds: ['png'],
    maxBytes: 9_999,
  });
  putSetting(repo, SETTING_KEYS.brand, {
    name: ' ',
    color: '#112233',
    footer: ' Gizli ',
    logoFileId: logo.id,
  });
  const brand = { name: 'Zevra', color: '#112233', footer: 'Gizli', logo: null, logoUnsupported: false };

  expect(readReportBrand(db, files)).toEqual({ ...brand, logo: { data: buffer, format: 'png' } });
  // The row still says PNG, so a lost file gives no logo but raises no flag.
  rmSync(files.rootDir, { recursive: true });
  expect(readReportBrand(db, files)).toEqual(brand);
  // The flag depends on the row's type alone: the file is already gone and it is still raised.
  saveWithHistory(uploadedFiles, { id: logo.id, version: 1, mime: 'image/webp' }, repo);
  expect(readReportBrand(db, files)).toEqual({ ...brand, logoUnsupported: true });
});

const png = pngOf(300, 100);
const jpeg = createCanvas(300, 100).toBuffer('image/jpeg');
/**
 * The chunk's name takes four bytes, so this lies six bytes into the pixel data.
 */
const inPixels = png.indexOf('IDAT') + 10;

// The cut at 33 keeps the 8 signature bytes and the 25 of the header chunk, so the size can be
// read though no pixels follow. Spoiling four bytes in place keeps each chunk's length, which
// leaves the checksum as the one thing that can tell.
test.each([
  ['a whole JPEG', jpeg, true],
  ['a JPEG cut within its pixels', jpeg.subarray(0, -20), false],
  ['a PNG cut after its header', png.subarray(0, 33), false],
  ['a PNG cut within its pixels', png.subarray(0, inPixels), false],
  ['a PNG with spoiled pixels', Buffer.from(png).fill('x', inPixels, inPixels + 4), false],
])('%s as the logo', (_name, buffer, isShown) => {
  const { db, repo } = testBooks();
  const files = new FileStore(testFolder());
  const { id: logoFileId } = files.save(repo, {
    buffer,
    originalName: png[0] === buffer[0] ? 'a.png' : 'a.jpg',
    purpose: 'logo',
    allowedKinds: ['png', 'jpeg'],
    maxBytes: 9_999,
  });
  putSetting(repo, SETTING_KEYS.brand, { logoFileId });
  expect(readReportBrand(db, files).logo !== null).toBe(isShown);
});
