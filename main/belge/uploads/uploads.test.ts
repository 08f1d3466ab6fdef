/*
 * Drives uploads through the router as a signed-in user would, with real sample files built in
 * memory, and checks the session that comes back. scene sets up a company, an owner and an open
 * helper that writes a file, queues it as the dialog's answer and makes the call. Its blockers
 * show whether a job or session still holds the company. The last test works on UploadSessions
 * directly, because it needs to set the time itself.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import {
  pdfFile,
  pdfImage,
  picturePdf,
  type SampleRows,
  textPdf,
  workbookFile,
} from '#workers/parse/testing/sample-files.ts';
import { scannedPage } from '#workers/parse/testing/scanned-page.ts';
import { companyActivityBlockers } from '../../router/company-activity.ts';
import { testBooks } from '../../testing/test-books.ts';
import { TEST_TIME, testCore, testFolder } from '../../testing/test-core.ts';
import { UPLOAD_MAX_FILE_BYTES, UPLOAD_SESSION_TTL_MINUTES, UPLOAD_SESSIONS_PER_USER } from './limits.ts';
import { EXPIRED_MESSAGE, type NewUploadSession, UploadSessions } from './sessions.ts';

/**
 * The smallest balanced trial balance here: 900 on each side. Its heading is row 1 of the sheet,
 * so the first account is row 2.
 */
const MIZAN: SampleRows = [
  ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'],
  ['100', 'Kasa', 900, 0],
  ['500', 'Sermaye', 0, 900],
];

async function scene() {
  const core = await testCore();
  const books = testBooks(core.database);
  const companyId = books.company('ADA').id;
  const owner = await core.signedIn('sahip');
  const folder = testFolder();
  // Gives each opened file its own job id within a scene.
  let jobs = 0;
  async function open(name: string, content: Uint8Array, kind: 'dosya' | 'spread' = 'dosya') {
    const path = join(folder, name);
    writeFileSync(path, content);
    // The queued path is what the file dialog will return, so it has to be pushed before the call.
    core.shell.picks.push([path]);
    const answer = await owner.call('analizYukleme.dosyaAc', { companyId, kind, jobId: `is-${++jobs}` });
    // Narrows the answer to the successful case; a cancelled dialog would otherwise surface later
    // as a missing session.
    if (answer.status !== 'ok') throw new Error(answer.status);
    return answer.session;
  }
  // Asks at the fixed test time, so the session's age does not depend on the real clock.
  const blockers = () => companyActivityBlockers(core.router, companyId, Date.parse(TEST_TIME));
  return { core, books, owner, companyId, open, blockers };
}

test('books without any income are only called closed where no cost is open', async () => {
  const { open } = await scene();
  const told = async (name: string, costs: number) => {
    // The cost is booked on 770 and again on 320 on the other side, so the totals stay equal: with
    // 40 both are 940. Only the open cost then differs between the two files.
    const rows: SampleRows = [...MIZAN, ['770', 'Giderler', costs, 0], ['320', 'Satıcılar', 0, costs]];
    return (await open(name, workbookFile({ Mizan: rows }))).warnings.join();
  };
  expect(await told('kapali.xlsx', 0)).toContain('kapanış sonrası');
  // An empty string means no warning at all, not just that the one about closed books is absent.
  expect(await told('yeni.xlsx', 40)).toBe('');
});

test('an opened trial balance waits in memory until it is closed', async () => {
  const { core, owner, companyId, open, blockers } = await scene();
  const session = await open('mizan.xlsx', workbookFile({ Mizan: MIZAN }));
  expect(session).toMatchObject({
    ok: true,
    detectedKind: 'MIZAN',
    fileName: 'mizan.xlsx',
    sheetName: 'Mizan',
    lineCount: 2,
    totalDebitBalance: '900.00',
    ocr: false,
    duplicates: [],
  });
  expect(session.previewLines[0]).toEqual({
    rowNo: 2,
    accountCode: '100',
    accountName: 'Kasa',
    debitBalance: '900.00',
    creditBalance: '0.00',
  });
  expect(session.columns).toContainEqual({ key: 'code', column: 1 });
  // The open session alone blocks the company here, as the job that read the file has ended by
  // now.
  expect(blockers()).toEqual([expect.stringContaining('açık bir veri yükleme oturumu var')]);
  await owner.call('analizYukleme.kapat', { token: session.token });
  expect(blockers()).toEqual([]);

  // An empty pick stands for a dialog that was cancelled. prepare then returns null before a job
  // starts, so the job id is not used.
  core.shell.picks.push([]);
  const closed = await owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: 'x' });
  expect(closed).toEqual({ status: 'iptal' });
});

test('a file whose title names another company is loaded with a warning', async () => {
  const { owner, open } = await scene();
  const title = 'ÇAĞLAYAN GIDA SANAYİ VE TİCARET A.Ş.';
  const file = workbookFile({ Mizan: [[title], ...MIZAN] });
  // No company of that name exists yet, so the warning can only speak of another firm.
  expect((await open('a.xlsx', file)).warnings.join()).toContain('başka bir firma');
  // Once the company is in the books, the same file gets a warning that names it, although the
  // stored name is shorter and written in different case.
  await owner.call('companies.create', { code: 'CAG', name: 'Çağlayan Gıda' });
  expect((await open('a.xlsx', file)).warnings).toContainEqual(
    expect.stringContaining(`“${title}” yazıyor; bu Çağlayan Gıda şirketi`),
  );
});

// The first return covers a fiscal year that does not follow the calendar. The second names a
// quarter, and its days run from the start of the year to the end of June, not from April.
test.each([
  ['KURUMLAR VERGISI BEYANNAMESI', '01.07.2024 - 30.06.2025', '2024-07-01', '2025-06-30'],
  ['KURUM GECICI VERGI BEYANNAMESI', 'Yil 2025 Donem: 2', '2025-01-01', '2025-06-30'],
])('%s of %s is opened with the days that it covers', async (title, period, from, to) => {
  const { open } = await scene();
  const cover = Array.from({ length: 8 }, () => 'Bu sayfa beyannamenin kapagidir.');
  // Puts each text on its own line, 15 units below the one before: 780, 765, 750 and so on.
  const file = textPdf([title, period, ...cover].map((text, row) => [50, 780 - row * 15, text]));
  expect((await open('beyanname.pdf', file)).titleDates).toEqual({ from, to });
});

test('the trial balances that were made from the same file are named', async () => {
  const { core, books, companyId, open } = await scene();
  const buffer = workbookFile({ Mizan: MIZAN });
  const file = {
    buffer,
    originalName: 'mizan.xlsx',
    purpose: 'mizan',
    allowedKinds: ['zip'] as const,
    companyId,
  };
  // Saved with the purpose that purposeOf gives for a statement; with another one duplicatesOf
  // would not find it.
  const fileId = core.deps.files.save(books.at(0), { ...file, maxBytes: buffer.length }).id;
  const { id: trialBalanceId } = books.mizan(books.period(companyId, 2025), 0, { fileId });
  // The file is opened under another name, which shows that the match rests on its content.
  expect((await open('baska-ad.xlsx', buffer)).duplicates).toMatchObject([
    { trialBalanceId, periodLabel: '2025', status: 'taslak' },
  ]);
});

test('a scanned balance sheet is read through OCR, with a warning', async () => {
  const { open } = await scene();
  const assets = [100, 101, 102, 108, 120].map((code) => `1-${code} Hesap 100,00`);
  // The digit before the dash is the first of the code, as in 3-320 or 5-500. Five sources of
  // 100,00 balance the five assets of 100,00, and together they make the 10 lines expected below.
  const sources = [320, 335, 360, 500, 540].map((code) => `${String(code).charAt(0)}-${code} Hesap 100,00`);
  const { jpeg, width, height } = scannedPage(['İŞLETME BİLANÇOSU', ...assets, ...sources]);
  const fields = `/Width ${width} /Height ${height} /ColorSpace/DeviceRGB /BitsPerComponent 8 /Filter/DCTDecode`;
  const scan = picturePdf({ images: [pdfImage(fields, jpeg.toString('latin1'))] });
  const session = await open('tarama.pdf', scan);
  expect(session).toMatchObject({ ok: true, detectedKind: 'BILANCO_CIKTISI', ocr: true, lineCount: 10 });
  expect(session.ocrConfidence).toBeGreaterThan(80);
  // Compares the whole list: the OCR warning must be the only one, so no page was skipped and no
  // owner warning was added.
  expect(session.warnings).toEqual([expect.stringContaining('OCR ile okundu')]);
});

test('a spread template shows its periods and suggests the latest with amounts', async () => {
  const { open } = await scene();
  // The 2025 column has a heading but no amounts. It is still listed as a period with 0 filled,
  // yet 2024 is suggested.
  const rows: SampleRows = [
    ['Kalem', 2023, 2024, 2025],
    ['Kasa', 5, 6, null],
    ['Bankalar', 1, 1, null],
    ['Satıcılar', 2, 3, null],
    ['Sermaye', 4, 4, null],
  ];
  const session = await open('spread.xls', workbookFile({ Spread: rows }, 'biff8'), 'spread');
  expect(session).toMatchObject({ ok: true, detectedKind: 'ELLE', suggestedYear: 2024 });
  expect(session.spreadPeriods.map(({ label, filledCount }) => [label, filledCount])).toEqual([
    ['2023', 4],
    ['2024', 4],
    ['2025', 0],
  ]);
});

// Each case stops at a different step. The size checks catch the first two, the second by a single
// byte, and the picture fails on its content. The text is an accepted kind but no template. The
// first 900 bytes of a workbook still look like one, so the worker is the one to fail. The PDF
// without pages gets as far as the search for images, and as nothing was skipped, the two fixed
// sentences of the refusal meet directly.
test.each<[string, Uint8Array, 'dosya' | 'spread', string]>([
  ['empty', new Uint8Array(), 'dosya', 'Seçilen dosya boş.'],
  ['too large', new Uint8Array(UPLOAD_MAX_FILE_BYTES.value + 1), 'dosya', '20 MB sınırını aşıyor'],
  ['a picture', Buffer.from('GIF89a'), 'dosya', 'desteklenen türde değil'],
  ['a text as a spread template', Buffer.from('a;b'), 'spread', 'Spread şablonu Excel'],
  [
    'damaged',
    workbookFile({ Mizan: MIZAN }).subarray(0, 900),
    'dosya',
    'Dosya işlenemedi: Dosya eksik ya da bozuk.',
  ],
  [
    'a scan without pages',
    pdfFile('<</Type/Catalog /Pages 2 0 R>>', '<</Type/Pages /Kids [] /Count 0>>'),
    'dosya',
    'OCR ile okunabilecek sayfa görüntüsü bulunamadı. Daha net',
  ],
])('%s: one sentence, and nothing stays open', async (_, content, kind, message) => {
  // The file name has no extension, so the content alone decides.
  const { open, blockers } = await scene();
  await expect(open('dosya', content, kind)).rejects.toMatchObject({
    code: 'DOGRULAMA',
    message: expect.stringContaining(message),
  });
  // Neither a running job nor a session may remain after a refusal, or the company would stay
  // blocked.
  expect(blockers()).toEqual([]);
});

test('a user holds a few files for an hour, and only he reaches them', () => {
  const sessions = new UploadSessions();
  // 60 minutes are 3,600,000 ms, counted from an opening at 0.
  const life = UPLOAD_SESSION_TTL_MINUTES.value * 60_000;
  const entry: Omit<NewUploadSession, 'userId'> = {
    companyId: 'a',
    kind: 'dosya',
    openedAtMs: 0,
    fileName: 'mizan.csv',
    buffer: new Uint8Array(),
    sha256: '',
    fileFormat: 'csv',
    outcome: null,
    spread: null,
    ocr: false,
    scan: null,
    ocrConfidence: null,
    warnings: [],
  };
  const open = (userId: string) => sessions.open({ ...entry, userId }).token;
  const other = open('veli');
  // One more than the limit: with 5 held, the sixth opening removes 5 + 1 - 5 = 1 session, the
  // user's oldest.
  const tokens = Array.from({ length: UPLOAD_SESSIONS_PER_USER.value + 1 }, () => open('ayse'));
  const [oldest = '', next = ''] = tokens;
  // 5 of one user and 1 of the other make 6. The limit counts per user, so the other's earlier
  // session is not pushed out.
  expect(sessions.countForCompany('a', 0)).toBe(UPLOAD_SESSIONS_PER_USER.value + 1);
  expect(() => sessions.get(oldest, 'ayse', 0)).toThrow(EXPIRED_MESSAGE);
  // A token of someone else gets the same message as an expired one, so the answer does not reveal
  // that it exists.
  expect(() => sessions.get(other, 'ayse', 0)).toThrow(EXPIRED_MESSAGE);
  // Closing with the wrong user does nothing and throws nothing; the next line proves that the
  // session is still there.
  sessions.close(other, 'ayse');
  // At exactly the full lifetime a session is still held, since purge removes only what is older;
  // one millisecond later, below, it is gone.
  expect(sessions.get(other, 'veli', life).userId).toBe('veli');
  expect(() => sessions.get(next, 'ayse', life + 1)).toThrow(EXPIRED_MESSAGE);
});
