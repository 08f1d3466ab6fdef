/*
 * Runs renderReport with its real worker thread. The tests compare its output with that of writing
 * directly, and check what a user reads when the thread runs out of memory or the writer fails.
 */
import { expect, test, vi } from 'vitest';
import { amountTable, pictureOf, pngOf, renderContext } from '#workers/report/testing/samples.ts';
import { writeReport } from '#workers/report/write-report.ts';
import { mapError } from '../../router/map-error.ts';
import { testCore } from '../../testing/test-core.ts';
import { testDocument } from '../../testing/test-reports.ts';
import { renderReport } from './render.ts';

const longTable = (length: number) =>
  amountTable(
    Array.from({ length }, (_, at) => ({ ad: { value: `Kalem ${at}`, bold: true }, tutar: BigInt(at) })),
  );

test('rows, pictures and the time reach the thread as they are', async () => {
  // 1,501 rows of two cells make 3,002, just over the 3,000 up to which HTML is written without a
  // thread.
  const document = testDocument(longTable(1_501), pictureOf(pngOf(4, 4), 20), amountTable([]));
  const [there, here] = await Promise.all(
    [renderReport, writeReport].map((write) => write(document, 'html', renderContext())),
  );
  expect(there?.toString()).toBe(here?.toString());
});

test('a writer that runs out of memory ends alone and says what to do', async () => {
  // The last argument caps the thread's heap at 48 MB instead of 3,072, so that 20,000 rows are
  // enough to exhaust it.
  await expect(
    renderReport(testDocument(longTable(20_000)), 'docx', renderContext(), 48),
  ).rejects.toMatchObject({
    code: 'IC_HATA',
    message: expect.stringMatching(/^Rapor, Word dosyası olarak yazılamayacak kadar büyük; /),
  });
});

test('of a writer that fails the user gets a sentence and the log the reason', async () => {
  const { database } = await testCore();
  const logger = { dir: '', info: vi.fn(), warn: vi.fn(), error: vi.fn() };
  // These bytes are no picture, which makes the PDF writer throw.
  const document = testDocument(pictureOf(Buffer.from('yok'), 20));
  const failure = await renderReport(document, 'pdf', renderContext()).catch((error) => error);

  // The shape holds only the sentence for the user; the log gets the cause that was attached to
  // the error.
  expect(mapError(failure, 'rapor.generate', { database, logger }).toShape()).toEqual({
    code: 'IC_HATA',
    message: expect.stringMatching(/^Raporun PDF dosyası oluşturulamadı; /),
  });
  expect(logger.error.mock.calls).toMatchObject([[expect.any(String), { message: 'Unknown image format.' }]]);
});
