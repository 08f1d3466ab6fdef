/*
 * Follows a plate file from its bytes on disk to the parsed fields, or to the reason it was
 * refused. The cases share one worker client and go through prepareLevhaFile. Text that was read
 * is then given to parseFaaliyetBelgesi, which must find the tax number in it.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { parseFaaliyetBelgesi } from '#shared/belge/vergi/oku.ts';
import { pdfFile } from '#workers/parse/testing/sample-files.ts';
import { scannedPage } from '#workers/parse/testing/scanned-page.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { testFolder } from '../../testing/test-core.ts';
import { prepareLevhaFile } from './read-plate.ts';

const worker = new ParseWorkerClient({ warn() {} });

function read(name: string, content: Uint8Array | string) {
  const path = join(testFolder(), name);
  writeFileSync(path, content);
  return prepareLevhaFile(path, { worker });
}

test('a photographed plate is read through OCR, with a note', async () => {
  const lines = ['VERGİ LEVHASI', 'VERGİ KİMLİK NO: 1234567890', 'ANA FAALİYET KODU: 47.11.01 - Süpermarket'];
  const plate = await read('levha.jpg', scannedPage(lines).jpeg);
  expect(plate).toMatchObject({ ocrUsed: true, failure: null, notes: [expect.stringContaining('OCR')] });
  expect(parseFaaliyetBelgesi(plate.text)).toMatchObject({
    vkn: '1234567890',
    activity: { code: '47.11.01' },
  });
});

test('a company’s plate as the tax office prints it: two columns of labels, the number in a bar code only', async () => {
  const path = join(import.meta.dirname, '../layouts/files/levha/kurum-unvan-sag-sutuna-tasiyor.pdf');
  const plate = await prepareLevhaFile(path, { worker });
  expect(plate).toMatchObject({ ocrUsed: false, notes: [] });
  // The number is not in the text layer. The reader appends the bar code as a line of its own,
  // VERGİ KİMLİK NO: 5880210043, and the parser takes vkn from there.
  expect(parseFaaliyetBelgesi(plate.text)).toMatchObject({
    vkn: '5880210043',
    taxOffice: 'BORNOVA',
    title: 'KUZEY MOBİLYA DAYANIKLI TÜKETİM MALLARI SANAYİ VE TİCARET ANONİM ŞİRKETİ',
  });
});

// All three are saved as levha.pdf, so the name decides nothing. The first fails on its content.
// The second is one byte over 15 MB and is refused by its size, before it is read. The third
// passes as a PDF but has neither text nor page images, so it fails on the way to OCR.
test.each([
  ['a text called PDF', 'VERGI LEVHASI', 'uzantısı değiştirilmiş'],
  ['a huge file', new Uint8Array(15 * 1024 * 1024 + 1), '15 MB üstü'],
  [
    'a PDF without text and pictures',
    pdfFile('<</Type/Catalog /Pages 2 0 R>>', '<</Type/Pages /Kids [] /Count 0>>'),
    'sayfa görüntüsü bulunamadı',
  ],
])('says why it can’t be read: %s', async (_case, content, failure) => {
  expect(await read('levha.pdf', content)).toMatchObject({
    text: '',
    failure: expect.stringContaining(failure),
  });
});
