/*
 * Drives the upload page as a user would, with the whole app rendered and its calls dispatched to
 * a test core in the same process. The helper open prepares users, a company and optionally a
 * period, then renders the page; readTrialBalance brings a small balanced file up to its preview.
 * Most checks compare what the screen says with the statuses the core has stored, since drafts are
 * created, rejected and analysed there. The last tests call the functions for types, periods and
 * columns directly, without a page.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { replaceUserModuleOverrides } from '#main/db/stores/users/user-access.ts';
import { type TestCore, testCore, testFolder } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';
import { booksOfFile, proposedColumn, proposedPeriod } from '../mizan/selection.ts';
import { baslangicTuru, taniCumlesi, turSecenekleri } from './document-types.ts';

const user = userEvent.setup();
/**
 * Waits until the button is there, so a chain of clicks also waits for each step. A string name
 * must match the whole label, not a part of it.
 */
const click = async (name: string) => user.click(await screen.findByRole('button', { name }));

const YEAR = { year: 2025, interimMonths: 12 };
/**
 * A fiscal year that belongs to 2025 but ends in June 2026, for the cases where the calendar year
 * and the period differ.
 */
const FROM_JULY = { ...YEAR, startDate: '2025-07-01', endDate: '2026-06-30' };

/**
 * Null for the period leaves the company without one; undefined would bring back the default. The
 * opened array is kept by reference, so a test can add a path after the page is rendered.
 */
async function open(
  period: typeof YEAR | typeof FROM_JULY | null = YEAR,
  opened: string[] = [],
  username = 'ada',
) {
  const core = await testCore();
  // Taking a path removes it, so an opened file is handed over once and later requests get null.
  core.deps.takeOpenedFile = () => opened.pop() ?? null;
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  // The setup runs as an owner with a session of its own, before the tested user logs in, so it
  // doesn't depend on what that user may do.
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'A', name: 'A Ltd.' });
  if (period) await owner.call('periods.create', { companyId, ...period });
  const { id: clerkId } = addUser(core, 'can', { role: 'personel', companyIds: [companyId] });
  replaceUserModuleOverrides(core.database.db, clerkId, []);
  await core.call('auth.login', { username, password: TEST_PASSWORD });
  const page = connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  // Set before the render, so the app starts on the upload page.
  window.location.hash = '/veri/belge-yukle';
  render(<App />);
  // Asks the core at each call rather than keeping a list, and stays bound to the first company
  // even when the screen moves to another.
  const statuses = async () =>
    (await core.request('analizYukleme.liste', { companyId })).map(({ status }) => status);
  return { core, page, companyId, statuses };
}

/**
 * The title goes directly before the header row, so it has to bring its own line break. Both sides
 * of the file add up to 900.
 */
async function readTrialBalance(core: TestCore, title = ''): Promise<void> {
  const path = join(testFolder(), 'mizan.csv');
  writeFileSync(path, `${title}Hesap Kodu;Hesap Adı;Borç;Alacak\n100;Kasa;900;0\n500;Sermaye;0;900`);
  // Queued before the click, because the stubbed file dialog answers from this list as soon as it
  // is asked.
  core.shell.picks.push([path]);
  await click('Dosya seç');
  await click('Devam et');
  await screen.findByText('mizan.csv');
}

test('a faultless trial balance is analysed from the page that shows it', async () => {
  const { core, statuses } = await open();
  await readTrialBalance(core);
  // Reading and showing the file stores nothing yet; the record appears with the analysis.
  expect(await statuses()).toEqual([]);
  await click('Analizi başlat');
  await screen.findByRole('heading', { name: 'Analiz tamamlandı: 2025, sürüm 1' });
  expect(await statuses()).toEqual(['analiz_edildi']);
});

test('a picked trial balance is read, corrected and analysed', async () => {
  const { core, companyId, statuses } = await open();
  await readTrialBalance(core);
  await click('Satırları düzelt');

  // The two added rows keep the balance: 100 more in debit on 102 and 100 more in credit on 320
  // bring both sides from 900 to 1000.
  await user.type(await screen.findByLabelText('Hesap kodu'), '102');
  await user.type(screen.getByLabelText('Borç'), '100');
  await click('Ekle');
  await screen.findByText('Satır eklendi.');
  await user.type(screen.getByLabelText('Hesap kodu'), '320');
  await user.type(screen.getByLabelText('Alacak'), '100');
  await click('Ekle');
  // The message of the first row may still be on the screen, so the emptied field is what shows
  // that the second row went in.
  await vi.waitFor(() => expect(screen.getByLabelText('Hesap kodu')).toHaveProperty('value', ''));
  expect(await statuses()).toEqual(['taslak']);

  await click('Analizi başlat');
  await screen.findByRole('heading', { name: 'Analiz tamamlandı: 2025, sürüm 1' });
  await screen.findByText(/ yüklendi ve analiz edildi\.$/);
  expect(await statuses()).toEqual(['analiz_edildi']);
  // One run, although the draft was corrected twice before the analysis.
  expect(await core.request('analiz.calistirmalar', { companyId })).toHaveLength(1);
});

test('a file that was opened with the program stands ready by its name', async () => {
  const path = join(testFolder(), 'Işık mizan 2025.csv');
  writeFileSync(path, 'Hesap Kodu;Hesap Adı;Borç;Alacak\n100;Kasa;900;0\n500;Sermaye;0;900');
  const { core } = await open(YEAR, [path]);
  await screen.findByText(/Işık mizan 2025\.csv/);
  await click('Devam et');
  await screen.findByText(/^Mizan olarak okundu/);
  // The file dialog was not asked: the file came in through the opened path alone.
  expect(core.shell.asked.files).toEqual([]);
});

test('a file that is opened while the session is locked stands ready once it is unlocked', async () => {
  const opened: string[] = [];
  const { core, page } = await open(YEAR, opened);
  // The page has to be mounted and idle before the lock, otherwise the first look for an opened
  // file could fall after it.
  await screen.findByText('Yüklenecek belgeyi seçin');
  core.sessions.lock();
  page.emit('session.locked', {});
  const password = await screen.findByLabelText(/^Parola/);
  const path = join(testFolder(), 'mizan.csv');
  writeFileSync(path, 'Hesap Kodu;Hesap Adı;Borç;Alacak\n100;Kasa;900;0\n500;Sermaye;0;900');
  opened.push(path);
  // Arrives while the session is locked, so the page takes nothing. The path stays in the array
  // until the login changes the lock state, which makes the page look again.
  page.emit('file.opened', {});
  await user.type(password, `${TEST_PASSWORD}{Enter}`);
  await screen.findByText(/mizan\.csv/);
});

test('who corrects a wrong file by another company or another file leaves no draft to be analysed', async () => {
  const { core, statuses } = await open();
  await core.request('companies.create', { code: 'B', name: 'B Ltd.' });
  await readTrialBalance(core);
  await click('Satırları düzelt');
  // The row form belongs to a stored draft, so from here on there is something to reject.
  await screen.findByRole('form', { name: 'Satır ekle' });
  const right = join(testFolder(), 'doğru.csv');
  writeFileSync(right, 'Hesap Kodu;Hesap Adı;Borç;Alacak\n100;Kasa;70;0\n500;Sermaye;0;70');
  core.shell.picks.push([right]);
  await click('Başka dosya seç');
  // Picking another file gives up the draft of the first one. The wait is needed because the
  // rejection runs in the background.
  await vi.waitFor(async () => expect(await statuses()).toEqual(['reddedildi']));
  await click('Devam et');
  await screen.findByText('doğru.csv');
  await click('Satırları düzelt');
  await screen.findByRole('form', { name: 'Satır ekle' });
  await user.click(screen.getByRole('button', { name: /^Şirket: A/ }));
  await user.click(await screen.findByRole('menuitemradio', { name: /B Ltd/ }));
  // Changing the company mounts the page anew, and the second draft is rejected too. The list is
  // still that of the first company, hence two entries.
  await vi.waitFor(async () => expect(await statuses()).toEqual(['reddedildi', 'reddedildi']));
});

test('who may not see the customers is told so when he brings their ledger, and asked for no other file', async () => {
  const { core } = await open(YEAR, [], 'can');
  const path = join(testFolder(), 'muavin.csv');
  // Dated entries on a 120 account, which holds customers in the Turkish chart of accounts, make
  // this a customer ledger.
  writeFileSync(path, 'Hesap Kodu;Tarih;Borç;Alacak\n120.01;01.01.2025;900;0');
  core.shell.picks.push([path]);
  await click('Dosya seç');
  await click('Devam et');
  await screen.findByText('Bu verilere erişim yetkiniz yok');
  // Asking for another file would be no help, as the refusal concerns the user's rights and not
  // the file.
  expect(screen.queryByRole('button', { name: 'Dosya seç' })).toBeNull();
});

test('balances typed by hand keep their unit and period over another screen, and hold the window open', async () => {
  // dispatchEvent returns false when a listener prevents a cancelable event, so false means that
  // the window is held open.
  const closes = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const { core, companyId } = await open();
  await core.request('periods.create', { companyId, year: 2024, interimMonths: 12 });
  await click('Mizanı elle gir');
  const code = await screen.findByLabelText('1. satır, Hesap kodu');
  // An untouched form doesn't hold the window; the first typed character below does.
  expect(closes()).toBe(true);
  await user.type(code, '100');
  expect(closes()).toBe(false);
  await user.click(screen.getByLabelText(/^Tutarların birimi/));
  await user.click(await screen.findByRole('option', { name: 'Bin TL' }));
  // Changes the hash and sends popstate by hand, so the router follows without a click on a link.
  const go = (path: string) => {
    window.location.hash = path;
    window.dispatchEvent(new PopStateEvent('popstate', { state: null }));
  };
  go('/veri/saglik');
  await vi.waitFor(() => expect(screen.queryByLabelText(/^Tutarların birimi/)).toBeNull());
  // The top bar moves to 2024 while the typed entry is off the screen, so coming back could
  // wrongly take over the new period.
  await user.click(screen.getByRole('button', { name: 'Dönem: 2025' }));
  await user.click(await screen.findByRole('menuitemradio', { name: /2024/ }));
  go('/veri/belge-yukle');
  expect((await screen.findByLabelText(/^Tutarların birimi/)).textContent).toBe('Bin TL');
  // The entry keeps 2025, the period it was begun with, although the top bar now stands on 2024.
  expect(screen.getByLabelText(/^Dönem/, { selector: '[role=combobox]' }).textContent).toContain('2025');
});

test('the next file is not taken in the unit of the last one', async () => {
  const { core } = await open();
  window.location.hash = '/veri/belge-yukle?tur=mali_tablo';
  // Both files are queued up front: the first pick gets bin.csv, and reading another file gets
  // tam.csv.
  for (const name of ['bin.csv', 'tam.csv']) {
    const path = join(testFolder(), name);
    writeFileSync(path, 'Hesap Kodu;Hesap Adı;Borç;Alacak\n100;Kasa;900;0\n500;Sermaye;0;900');
    core.shell.picks.push([path]);
  }
  await click('Dosya seç');
  await click('Devam et');
  await click('Seçtiğim dosyayı oku');
  await user.click(await screen.findByLabelText(/^Tutarların birimi/));
  await user.click(await screen.findByRole('option', { name: 'Bin TL' }));
  await click('Geri');
  await click('Başka dosya oku');
  await screen.findByText('tam.csv');
  // The thousand unit chosen for the first file would multiply the second by 1000, so each file
  // starts again at full amounts.
  expect((await screen.findByLabelText(/^Tutarların birimi/)).textContent).toBe('Tam tutar (TL)');
});

test('the period step warns of a file of another year, and of the analysis that it would replace', async () => {
  const { core, companyId } = await open();
  const [period] = await core.request('periods.list', { companyId });
  const rows = [
    { accountCode: '100', accountName: 'Kasa', debit: '5', credit: '' },
    { accountCode: '500', accountName: 'Sermaye', debit: '', credit: '5' },
  ];
  // An analysed upload for 2025 has to exist before the file is read, as the warning about
  // replacing it depends on it.
  const draft = await core.request('analizYukleme.elleGiris', {
    companyId,
    periodId: period?.id ?? '',
    rows,
    wizardId: 'eski',
  });
  await core.request('analiz.baslat', { trialBalanceId: draft.id, jobId: 'eski-analiz' });
  // The file names 2026 while the company has just 2025, so no period fits and the user must
  // choose.
  await readTrialBalance(core, 'Mizan 01.01.2026 - 31.12.2026;;;\n');
  // The top bar's year isn't the file's: nothing is analysed for it unless the user says so.
  await screen.findByText(/^Dosyanın dönemi bu şirkette yok/);
  await user.click(screen.getByLabelText(/^Dönem/, { selector: '[role=combobox]' }));
  await user.click(await screen.findByRole('option', { name: '2025' }));
  await screen.findByText(/\(01.01.2026 – 31.12.2026\) 2025 döneminin .* dışında/);
  await screen.findByText(/güncel analizinin \(2025 · sürüm 1 /);
  await screen.findByText(/kapanış sonrası mizan/);
});

// Each row gives the days in the file's title, a period the company already has, and the label and
// end date expected for the new one. January to the end of November makes 11 months. With a year
// alone, the July start of the earlier period carries over, so 2026 runs to 30 June 2027.
test.each([
  ['01.07.2023 - 30.06.2024', null, '07/2023–06/2024', '2024-06-30'],
  ['01.01.2026 - 30.11.2026', null, '2026 (11 aylık)', '2026-11-30'],
  ['01.07.2026 - 30.09.2026', FROM_JULY, '07/2026–09/2026', '2026-09-30'],
  // A year alone names a fiscal year.
  ['2026 YILI', FROM_JULY, '07/2026–06/2027', '2027-06-30'],
])(
  'a company gets the period of its file (%s) in the wizard, which keeps what it has read',
  async (days, earlier, periodLabel, endDate) => {
    const { core, companyId } = await open(earlier);
    await readTrialBalance(core, `Mizan ${days};;;\n`);
    await click('Dönem ekle');
    await click('Dönemi ekle');
    await screen.findByText('Dönem eklendi.');
    await click('Satırları düzelt');
    await screen.findByRole('form', { name: 'Satır ekle' });
    // The draft carries the new period, and there is one upload: adding the period didn't make the
    // wizard start over.
    expect(await core.request('analizYukleme.liste', { companyId })).toMatchObject([{ periodLabel }]);
    // Arrays must match in length here, so this also shows that one period was added, listed
    // first, with the earlier one unchanged.
    expect(await core.request('periods.list', { companyId })).toMatchObject([
      { endDate },
      ...(earlier ? [earlier] : []),
    ]);
  },
);

test('the top bar goes along to the period of the file', async () => {
  const { core, companyId } = await open();
  await core.request('periods.create', { companyId, year: 2024, interimMonths: 12 });
  // Creating 2024 in the core doesn't move the top bar; the change checked at the end comes from
  // the file.
  await screen.findByRole('button', { name: 'Dönem: 2025' });
  await readTrialBalance(core, 'Mizan 01.01.2024 - 31.12.2024;;;\n');
  await click('Satırları düzelt');
  await screen.findByRole('button', { name: 'Dönem: 2024' });
});

test('a file that its own total contradicts gives no draft before the user has answered', async () => {
  const { core, statuses } = await open();
  const path = join(testFolder(), 'mizan.csv');
  // The rows add up to 900 on each side while the file's own total line claims 1500.
  const rows = ['100;Kasa;900;0', '500;Sermaye;0;900', ';TOPLAM;1500;1500'];
  writeFileSync(path, ['Hesap Kodu;Hesap Adı;Borç;Alacak', ...rows].join('\n'));
  core.shell.picks.push([path]);
  await click('Dosya seç');
  await click('Devam et');
  await screen.findByText('mizan.csv');
  await screen.findByText(/toplamı 1.500,00 ₺, okunan 900,00 ₺/);
  // The sum shown is 900, so the total line was not counted as an account.
  expect(screen.getByRole('region', { name: 'Dosyadan okunanlar' }).textContent).toContain(
    'Borç← Borç900,00',
  );
  // The way on stays closed until the user says which side is right, and choosing the read rows
  // opens it.
  expect(screen.getByRole('button', { name: 'İleri' })).toHaveProperty('disabled', true);
  await user.click(screen.getByLabelText(/^Dosyanın toplamı/));
  await user.click(await screen.findByRole('option', { name: /^Okunan satırlar doğru/ }));
  await vi.waitFor(() =>
    expect(screen.getByRole('button', { name: 'İleri' })).toHaveProperty('disabled', false),
  );
  await click('İleri');
  await screen.findByRole('form', { name: 'Satır ekle' });
  // The draft exists after the answer and the step forward, not from the reading alone.
  expect(await statuses()).toEqual(['taslak']);
});

test('a typed draft waits while its wizard is open and is analysed once the user leaves', async () => {
  const { statuses } = await open();
  await click('Mizanı elle gir');
  await user.type(await screen.findByLabelText('1. satır, Hesap kodu'), '100');
  await user.type(screen.getByLabelText('1. satır, Borç bakiyesi'), '900');
  await user.type(screen.getByLabelText('2. satır, Hesap kodu'), '500');
  await user.type(screen.getByLabelText('2. satır, Alacak bakiyesi'), '900');
  await click('Taslak oluştur');
  await screen.findByRole('form', { name: 'Satır ekle' });
  // Creating the draft doesn't analyse it, as the user may still correct rows while the wizard is
  // open.
  expect(await statuses()).toEqual(['taslak']);

  // Leaving by a link unmounts the wizard without a rejection, and that is what sends the draft to
  // analysis.
  await user.click(screen.getByRole('link', { name: 'Çalıştırmalar' }));
  await vi.waitFor(async () => expect(await statuses()).toEqual(['analiz_edildi']));
});

test('a wrong draft is rejected from its preview and never analysed', async () => {
  const { core, statuses } = await open();
  const path = join(testFolder(), 'mizan.csv');
  writeFileSync(
    path,
    'Hesap Kodu;Hesap Adı;Borç;Alacak\n100;Kasa;900;0\n102;Banka;#REF!;0\n500;Sermaye;0;900',
  );
  core.shell.picks.push([path]);
  await click('Dosya seç');
  await click('Devam et');
  // The header is counted as row 1, so the 102 line with the unreadable debit is row 3.
  await screen.findByText(/^Satır 3: "102" hesabı/);
  // One unreadable amount warns but doesn't block: the remaining rows still balance at 900.
  await click('İleri');
  await click('Taslağı reddet');
  await user.type(await screen.findByLabelText(/^Gerekçe/), 'Yanlış dosya');
  await click('Reddet');
  // This button belongs to the empty state, so finding it shows that the page has gone back to its
  // start.
  await screen.findByRole('button', { name: 'Dosya seç' });
  expect(await statuses()).toEqual(['reddedildi']);
});

const everything = () => true;

test('the types offered are those that the file can have and the user may load, the suggested one first', () => {
  // Turns the options into short codes, with a star on the suggested one, so order and suggestion
  // are checked together.
  const codes = (uzanti: string, oneri: 'mali_tablo' | 'banka_ekstresi' | null, canModule = everything) =>
    turSecenekleri({ uzanti, oneri }, canModule).map(({ kod, onerilen }) => (onerilen ? `${kod}*` : kod));
  expect(codes('xlsx', 'mali_tablo').slice(0, 3)).toEqual(['mali_tablo*', 'mizan', 'efatura_listesi']);
  // A suggestion that the extension doesn't allow is dropped: for sta just the bank statement is
  // left, and without a star.
  expect(codes('sta', 'mali_tablo')).toEqual(['banka_ekstresi']);
  expect(codes('docx', null)).toEqual([]);
  expect(codes('xlsx', 'mali_tablo', () => false)).toEqual([]);
  // An xml file can't be the requested mizan, so the suggestion wins; a pdf can, so there the
  // request goes before the suggestion.
  expect(baslangicTuru({ uzanti: 'xml', oneri: 'beyanname' }, 'mizan')).toBe('beyanname');
  expect(baslangicTuru({ uzanti: 'pdf', oneri: 'beyanname' }, 'mizan')).toBe('mizan');
});

test.each([
  ['yuksek', true, '“a.xls” büyük olasılıkla Mizan. Tanıma dosya adına ve ilk satırlarına dayanır; '],
  ['orta', false, '“a.xls” için Mizan önerildi; dosya adına ve uzantısına bakılarak emin olunamadı. '],
] as const)('confidence %s is told', (guven, icerikOkundu, start) => {
  // When the content was read, the sentence rests on the first rows; otherwise it names the
  // extension and admits doubt.
  const sentence = taniCumlesi({ dosyaAdi: 'a.xls', oneri: 'mizan', guven, icerikOkundu });
  expect(sentence.startsWith(start)).toBe(true);
});

test('a file is proposed for the period of its days, a spread template for its last filled period', () => {
  // Two fiscal years from July and two shorter periods within the first of them, so that one day
  // can fall into several.
  const periods = [
    { id: '2026', year: 2026, startDate: '2026-07-01', endDate: '2027-06-30' },
    { id: '2025', year: 2025, startDate: '2025-07-01', endDate: '2026-06-30' },
    { id: 'yarim', year: 2025, startDate: '2025-07-01', endDate: '2025-12-31' },
    { id: 'ikinci', year: 2025, startDate: '2025-10-01', endDate: '2025-12-31' },
  ];
  // The suggested year is taken from the end date, so days ending in March 2026 suggest 2026
  // although their period belongs to 2025.
  const proposed = (from: string, to: string, selected: string | null = null) =>
    proposedPeriod(periods, { titleDates: { from, to }, suggestedYear: Number(to.slice(0, 4)) }, selected);
  expect(proposed('2025-10-01', '2025-12-31')).toBe('ikinci');
  // Both short periods end on this day; the one that starts with the fiscal year is expected, not
  // the shorter one.
  expect(proposed('2025-12-31', '2025-12-31')).toBe('yarim');
  expect(proposed('2025-07-01', '2026-03-31')).toBe('2025');
  // With a year and no days, the full fiscal year is proposed, even though the half year is
  // selected.
  expect(proposedPeriod(periods, { titleDates: null, suggestedYear: 2025 }, 'yarim')).toBe('2025');
  // Days outside every period give null instead of the selected one, so a file doesn't slip into a
  // wrong period.
  expect(proposed('2023-01-01', '2023-12-31', 'yarim')).toBe(null);
  expect(proposedPeriod(periods, null, null)).toBe('2026');
  const spreadPeriods = [
    { column: 'B', label: '2025', year: 2025, interimMonths: null, filledCount: 3 },
    { column: 'C', label: '31.12.2025', year: 2025, interimMonths: null, filledCount: 3 },
    { column: 'D', label: '2026/6', year: 2026, interimMonths: 6, filledCount: 3 },
  ];
  const template = { titleDates: null, suggestedYear: 2026, spreadPeriods };
  // The chosen column decides over the template's suggested year: column B is 2025, while the
  // template says 2026.
  expect(proposedPeriod(periods, booksOfFile(template, 'B'), null)).toBe('2025');
  // Six months of 2026 become the single day 30 June, as a balance column tells where the period
  // ends but not where it starts.
  expect(booksOfFile(template, 'D').titleDates).toEqual({ from: '2026-06-30', to: '2026-06-30' });
  // Column D comes later but has no filled cells, so it is passed over and C is the last filled
  // one.
  expect(
    proposedColumn([
      { column: 'B', filledCount: 3 },
      { column: 'C', filledCount: 4 },
      { column: 'D', filledCount: 0 },
    ]),
  ).toBe('C');
});
