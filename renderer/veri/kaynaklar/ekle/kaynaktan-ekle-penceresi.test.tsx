/*
 * Drives the window through the whole app, with the page connected to a test core and a fake SQL
 * driver in place of a server. Each test signs in, opens the window from the company menu, walks
 * the steps by their visible labels, and checks the sentences shown and then what the core holds.
 * Together they cover a program folder, a server connection and backup files. Pacing comes from
 * waiting for enabled controls and for texts, so the steps must stay in the order in which the
 * window unlocks them.
 */
import { join } from 'node:path';
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { kaynakRuntimeOf, setKaynakTestHooks } from '#main/kaynak/runtime.ts';
import { sampleBook } from '#main/testing/sql/book-copy.ts';
import { dataFile, firmFile, yearTables } from '#main/testing/sql/data-files.ts';
import { FakeSqlDriver } from '#main/testing/sql/fake-server.ts';
import { fakeBakBytes, fakeTools } from '#main/testing/sql/fake-tools.ts';
import { fixtureServer } from '#main/testing/sql/fixture-server.ts';
import { folderOf, offerFolder } from '#main/testing/sql/program-folder.ts';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../../app/app.tsx';
import { connectPage } from '../../../app/testing/bridge.ts';

const user = userEvent.setup();

/**
 * Waits until the control is enabled, because the window disables its buttons while work runs and
 * a click would then do nothing. The control is looked up again for the click, as a render may
 * have replaced it.
 */
async function press(name: string | RegExp, role = 'button') {
  await waitFor(() => expect(screen.getByRole(role, { name })).toHaveProperty('disabled', false));
  await user.click(screen.getByRole(role, { name }));
}
const sees = (text: RegExp) => screen.findAllByText(text);

async function choose(name: string, choice: string) {
  await press(name, 'combobox');
  await user.click(screen.getByRole('option', { name: choice }));
}

/**
 * Waits for both elements, so it also works right after the first render and after the window was
 * closed with Escape.
 */
async function openWindow() {
  await user.click(await screen.findByRole('button', { name: /^Şirket: / }));
  await user.click(await screen.findByRole('menuitem', { name: /Muhasebe programından/ }));
}

/**
 * Starts the app with one signed-in user and one company, A, which the tests later find beside the
 * companies they add.
 */
async function program() {
  const core = await testCore({ seeded: true });
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  await core.request('companies.create', { code: 'A', name: 'A Ltd.' });
  // Must come before the render, since the app's calls reach the core through this connection.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/veri/sirketler';
  render(<App />);
  return core;
}

// The two folders carry the same name and vergino, so their years 2024, 2025 and 2026 count as one
// firm.
test('a folder’s firm-year that failed is tried again, into the same company', async () => {
  const core = await program();
  const { driver, server } = offerFolder(
    core.router,
    folderOf({
      'zirvedata/ALFA/SirketBilgileri.ini': firmFile('Edit2=Alfa Ltd.', 'vergino=1234567890'),
      'zirvedata/ALFA/2025/2025.mdf': dataFile(
        ...sampleBook().tables.slice(0, 2),
        ...yearTables(2025).map((table) => ({ ...table, rows: [] })),
      ),
      'zirvedata/ALFA/2026/2026.mdf': dataFile(...yearTables(2026)),
      'zirvedata/ESKI/SirketBilgileri.ini': firmFile('Edit2=Alfa Ltd.', 'vergino=1234567890'),
      'zirvedata/ESKI/2024/2024.mdf': dataFile(...yearTables(2024)),
    }),
  );
  // Breaks the queries that mention the 2024 database, so that one year fails while the others go
  // through.
  driver.beforeQuery = (_step, sql) => {
    if (sql.includes('ZKH2024')) throw new Error('Kesildi');
  };
  await openWindow();
  await press(/Program klasörü/, 'radio');
  await press('Program klasörünü seç ve tara');
  await press('İleri');
  await press('Görünenleri seç');
  await press('Bu bilgileri aktarmaya yetkiliyim', 'checkbox');
  await press('Seçilenleri aktar');
  await sees(/1 firma işlendi;.* 1 hatalı/);

  driver.beforeQuery = () => {};
  await press('Seçilenleri yeniden dene');
  // Three filled years although only one had failed: the retry is merged into the first outcome.
  await sees(/Yeniden deneme bitti: 1 firma işlendi; 3 firma-yıl dolu/);
  await sees(/gelir–gider özeti var/);
  // A single ALFA shows that the retry used the company opened by the first attempt.
  expect((await core.request('companies.list', {})).map(({ code }) => code)).toEqual(['A', 'ALFA']);
  // One database for each of the three years, so the failed attempt left no extra one behind.
  expect(server.databases).toHaveLength(3);
});

test('two years of a server’s firm are connected and analysed, and a third is added later', async () => {
  const core = await program();
  const year = (number: number) => ({ name: `BETA_${number}`, tables: yearTables(number) });
  // Kept in a variable, because the test adds databases to it later and the next listing must find
  // them.
  const server = { databases: [year(2024), year(2025)] };
  setKaynakTestHooks(core.router, { driver: new FakeSqlDriver(server) });
  await openWindow();
  await choose('SQL Server örneği', 'Başka bilgisayarda');
  await user.type(screen.getByLabelText('Sunucu adı veya adresi'), '127.0.0.1');
  await press('Firmaları listele');
  await press('İleri');
  // One press is enough for two years: 2025 is already chosen when the list appears, as the
  // sentence below with its 2 firm-years confirms.
  await press('2024', 'checkbox');
  await choose('Defter türü', 'Bilanço esası');
  await press('Seçimi uygula ve devam et');
  await sees(/2 firma-yılı kaynağı hazır; yeni şirket: BETA; 2 dönem eklendi\./);
  await press('Windows kimliğiyle oluştur');
  await sees(/2 \/ 2 kaynak salt okunur/);
  await press('İleri');
  await press('Keşfet ve mizanları önizle');
  await press('Seçilenlerin mizanını al');
  await press('Mizanları analiz et');
  await waitFor(() => expect(screen.getAllByText('Analiz tamamlandı')).toHaveLength(2));
  await user.keyboard('{Escape}');

  server.databases.push(year(2026));
  await openWindow();
  // No server is typed this time. The connection made above forms the single group, which the
  // window opens with and selects by itself.
  await press('Firmaları listele');
  await press('İleri');
  await sees(/2025 \(bağlı\)/);
  await press('Seçimi uygula ve devam et');
  // The anchor matters: only 2026 is applied, into the existing company, so the sentence starts
  // with 1 and names no new company.
  await sees(/^1 firma-yılı kaynağı hazır; 1 dönem eklendi\./);
  await sees(/1 \/ 1 kaynak salt okunur/);
  await user.keyboard('{Escape}');

  const beta = (await core.request('companies.list', {})).find(({ code }) => code === 'BETA');
  const closing = { id: beta?.id ?? '', version: beta?.version ?? 0, reason: 'Müşteri ayrıldı' };
  // Closes the company that owns the connection; the listing below must still work, because it is
  // asked for on behalf of no company.
  await core.request('companies.setStatus', { ...closing, status: 'kapali' });
  server.databases.push({ ...year(2026), name: 'DELTA_2026' });
  await openWindow();
  await press('Firmaları listele');
  await press('İleri');
  await sees(/DELTA/);
});

test('backups are restored behind a lock too, once each, also when their selection had run out', async () => {
  const core = await program();
  const names = ['GAMA_2025.bak', 'GAMA_2026.bak'];
  const folder = folderOf(Object.fromEntries(names.map((name) => [name, fakeBakBytes(name)])));
  const nextPickedFiles = names.map((name) => join(folder, name));
  const driver = new FakeSqlDriver(
    fixtureServer({ databases: [], backupContent: { tables: yearTables(2025) } }),
  );
  setKaynakTestHooks(core.router, { driver, tools: fakeTools(), nextPickedFiles });
  await openWindow();
  await press(/Yedek dosyası/, 'radio');
  await press('Yedek dosyalarını seç');
  await screen.findByRole('button', { name: 'Başka yedek ekle' });
  // Drops the sessions, so the first selection of files has run out when the same files are picked
  // again.
  kaynakRuntimeOf(core.router)?.sessions.purge(Infinity);
  setKaynakTestHooks(core.router, { nextPickedFiles });
  await press('Başka yedek ekle');
  await press('İleri');
  await choose('Defter türü kaynakta yazmayan 2 yeni firmanın defteri', 'İşletme hesabı');
  driver.beforeQuery = async () => {
    // The hook removes itself first, so the lock falls on the first query only and not on each one
    // that follows.
    driver.beforeQuery = () => {};
    await core.request('auth.lock', {});
  };
  await press('Yedekleri geri yükle');
  // Two and not four, although both files were picked twice; and the restore went on while the app
  // was locked.
  await sees(/^2 yedek salt okunur kopya olarak eklendi/);
  await core.request('auth.unlock', { password: TEST_PASSWORD });
  await press('İleri');
  await press('Keşfet ve mizanları önizle');
  await press('Seçilenlerin mizanını al');
  await sees(/Mizan alındı/);
  // The book type chosen once for both new firms must reach the company that was created.
  expect(await core.request('companies.list', {})).toContainEqual(
    expect.objectContaining({ name: 'GAMA', bookType: 'isletme' }),
  );
});
