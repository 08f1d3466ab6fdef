/*
 * Runs the backup flow against a test core with a fake SQL driver and fake tools, from picked
 * files to companies, periods and sources. `picked` has to come first in each test: it writes the
 * files, installs the hooks and connects the page's calls to the core. The tests then derive
 * choices from the picks and apply them, or work the GMS.NET panel as a user would. Most
 * expectations use `toMatchObject`, which ignores unnamed fields but does compare the length of
 * arrays.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { setKaynakTestHooks } from '#main/kaynak/runtime.ts';
import { gmsBackupBytes } from '#main/testing/gms-backup.ts';
import { FakeSqlDriver } from '#main/testing/sql/fake-server.ts';
import { fakeBakBytes, fakeTools } from '#main/testing/sql/fake-tools.ts';
import { fixtureServer } from '#main/testing/sql/fixture-server.ts';
import { testCore } from '#main/testing/test-core.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { periodFor } from '../ilk-mizan/first-reading.ts';
import { applyBackupSelection, ensureYear, initialBackupChoices, pickBackups } from './backup-flow.ts';
import { GmsYedekPaneli } from './gms-yedek-paneli.tsx';

/**
 * Gives the picks in the order of the entries in `files`, which the tests rely on when they
 * compare by position.
 */
async function picked(files: Record<string, Buffer>) {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const nextPickedFiles = Object.entries(files).map(([name, bytes]) => {
    writeFileSync(join(core.shell.documentsDir, name), bytes);
    return join(core.shell.documentsDir, name);
  });
  // Must be set before `pickBackups` below, because `nextPickedFiles` answers in place of a file
  // dialog.
  setKaynakTestHooks(core.router, {
    driver: new FakeSqlDriver(fixtureServer()),
    tools: fakeTools(),
    nextPickedFiles,
  });
  // `pickBackups` gets no core as an argument; its calls reach this one through the connected
  // page.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  return { core, owner, picks: (await pickBackups('is-sec-0001')) ?? [] };
}

test('the years of one firm share a new company, and a failing file stops no other', async () => {
  const { owner, picks } = await picked({
    'ADA_2025.bak': fakeBakBytes('1'),
    'BOZUK.zip': Buffer.from('PK\x03\x04'),
    'ADA_2026.bak': fakeBakBytes('2'),
    'BORA_2026.bak': fakeBakBytes('3'),
    'not.txt': Buffer.from('not'),
  });
  const bora = await owner.call('companies.create', { code: 'B', name: 'Bora' });
  await owner.call('periods.create', { companyId: bora.id, year: 2026, interimMonths: 6 });
  const former = await owner.call('companies.create', { code: 'ADA', name: 'Eski Ada' });
  await owner.call('companies.archive', { id: former.id, version: 1, reason: 'Faaliyeti bitti' });
  // Both may be one firm, whose second card would part its years.
  const cards = await owner.call('companies.list', { includeArchived: true });
  // With the archived ADA card among the cards, both ADA files start unselected. The text file
  // does too, while BOZUK is selected, as its fault only shows when it is applied.
  const offered = Object.values(initialBackupChoices(picks, [bora], cards));
  expect(offered.map(({ selected }) => selected)).toEqual([false, true, false, true, false]);
  // Without the cards the ADA files are selected as well, so four of the five files are applied
  // and four outcomes are expected.
  const choices = initialBackupChoices(picks, [bora]);
  // The second outcome has an error and no source, yet the two after it succeed. The company for
  // BOZUK is created all the same, and ADA appears once for its two years.
  expect(
    await applyBackupSelection(picks, choices, [bora], (prefix, work) => work(`${prefix}-0001`)),
  ).toMatchObject({
    outcomes: [
      { companyName: 'ADA', source: { name: 'Yedek · ADA_2025' } },
      { token: picks[1]?.session.token, source: null, error: expect.stringContaining('açılamadı') },
      { companyName: 'ADA', error: null },
      { companyId: bora.id, error: null },
    ],
    createdCompanies: ['ADA', 'BOZUK'],
    createdPeriods: 3,
  });
});

test('of several backups of one firm-year the newest is chosen', async () => {
  const { picks } = await picked({
    'ADA_2025_2026-04-01_10.00.bak': fakeBakBytes('1'),
    'ADA_2025_2026-03-31_10.00.bak': fakeBakBytes('2'),
    'ADA_2026_2026-03-31_10.00.bak': fakeBakBytes('3'),
  });
  // The newer 2025 backup stands first, so choosing by position from the end would fail here. The
  // 2026 one is as old as the backup that loses, but it is the only one of its year.
  expect(Object.values(initialBackupChoices(picks, [])).map(({ selected }) => selected)).toEqual([
    true,
    false,
    true,
  ]);
});

test('a later backup of a firm-year goes to the source that reads the earlier one, and an earlier one nowhere', async () => {
  const { owner, picks } = await picked({
    'ADA_2025_2099-03-31_10.00.bak': fakeBakBytes('1'),
    'ADA_2025_2099-04-01_10.00.bak': fakeBakBytes('2'),
    'ADA_2025_2020-04-01_10.00.bak': fakeBakBytes('3'),
  });
  const ada = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const sources = [];
  // The picks are applied one by one, so that each run meets the source that the run before it
  // left. Together they would compete for one firm-year, as in the test above.
  for (const pick of picks) {
    const choices = initialBackupChoices([pick], [ada]);
    // The job runner is replaced by one that calls the work at once under a fixed id.
    const { outcomes } = await applyBackupSelection([pick], choices, [ada], (_, work) => work('is-0001'));
    sources.push(outcomes[0]?.source?.id ?? outcomes[0]?.error);
  }
  // The second entry equals the first source's id, so the later backup opened no source of its
  // own; the third is the error text.
  expect(sources).toEqual([sources[0], sources[0], expect.stringContaining('daha yeni yedeği')]);
});

test('a company that the user doesn’t see keeps its code, and his own takes the next one', async () => {
  const { core, owner, picks } = await picked({ 'ADA_2025.bak': fakeBakBytes('1') });
  await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // Signs in a user with `allCompanies` false after the owner has taken the code ADA. The empty
  // company lists below match what such a user is shown.
  await core.signedIn('yonetici', { allCompanies: false });
  const choices = initialBackupChoices(picks, []);
  const applied = await applyBackupSelection(picks, choices, [], (_, work) => work('is-0001'));
  expect(applied.createdCompanies).toEqual(['ADA']);
});

test("a year that is open under another year's name isn't opened again, and takes the year's books", async () => {
  const { owner } = await picked({ 'a.bak': fakeBakBytes('1') });
  const { id: companyId } = await owner.call('companies.create', { code: 'A', name: 'Ada' });
  // A financial year from July to June: it is stored as 2026 but begins in 2025, so a search by
  // the year's number alone would miss it for 2025.
  const days = { startDate: '2025-07-01', endDate: '2026-06-30' };
  await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12, ...days });
  // False means that no period was added.
  expect(await ensureYear(companyId, 2025)).toBe(false);
  expect(periodFor(2025, await owner.call('periods.list', { companyId }))).toMatchObject(days);
});

test('a GMS.NET year of an unknown firm is imported once its card is agreed to', async () => {
  const { picks } = await picked({ 'gms.zip': gmsBackupBytes() });
  const onAktarildi = vi.fn();
  const user = userEvent.setup();
  const token = picks[0]?.session.token ?? '';
  renderInKit(
    <GmsYedekPaneli token={token} fileName="gms.zip" createReason={null} onAktarildi={onAktarildi} />,
    { modules: ['analiz'] },
  );
  // Two boxes begin with 2025, and the second can't be ticked, so the test goes on with the first.
  const [year, blocked] = await screen.findAllByRole('checkbox', { name: /^2025/ });
  expect(blocked?.hasAttribute('disabled')).toBe(true);
  if (year) await user.click(year);
  // Looked up anew at each call, so that the state after the latest click is read.
  const importButton = () => screen.getByRole('button', { name: 'Seçilenleri aktar' });
  // The button needs three things: a ticked year, consent to the company card and a book type. It
  // is checked after the first and the second, and clicked only after the third.
  expect(importButton().hasAttribute('disabled')).toBe(true);
  await user.click(screen.getByRole('checkbox', { name: /şirket kartı açılsın/ }));
  expect(importButton().hasAttribute('disabled')).toBe(true);
  await user.click(screen.getByRole('combobox', { name: /defter türü/ }));
  await user.click(await screen.findByRole('option', { name: 'Bilanço esası' }));
  await user.click(importButton());
  // Waits for the changed label, which shows that the import is through, before the callback's
  // calls are read.
  await screen.findByRole('checkbox', { name: /^2025 \(aktarıldı\)/ });
  // Expects exactly one call, with one new period and one imported year.
  expect(onAktarildi.mock.calls).toMatchObject([
    [{ olusturulanDonem: 1, sonuclar: [{ durum: 'aktarildi' }] }],
  ]);
});
