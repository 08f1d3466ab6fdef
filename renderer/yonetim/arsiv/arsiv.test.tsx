/*
 * Tests the archive from three sides: deletion through the table, the text about linked records,
 * and the summary together with the filter. The first test sends the page's calls to the router of
 * a test core, so its result is read back from the archive list and not from a prepared answer.
 * The others call the functions directly.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { testCore } from '#main/testing/test-core.ts';
import type { ArchivedCompanyRow } from '#shared/contracts/yonetim/arsiv.ts';
import { connectPage } from '../../app/testing/bridge.ts';
import { ArchiveTable } from './archive-table.tsx';
import { ARCHIVED_COMPANY_COLUMNS } from './archived-columns.tsx';
import { filterArchived, linkedSummary } from './archived-rows.ts';
import { arsivOzeti } from './arsiv-ozeti.ts';

const REASON = 'Faaliyeti bitti';

test('of the ticked companies only the empty ones are deleted; the others are named', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  // Has to be in place before the clicks below, whose operations reach the core through it.
  connectPage((name, payload) => core.router.dispatch(name, payload));
  // Both companies are archived, but only BORA first gets a closed month, which counts as linked
  // data. ADA stays empty and can be deleted.
  for (const code of ['ADA', 'BORA']) {
    const { id } = await owner.call('companies.create', { code, name: code });
    if (code === 'BORA')
      await owner.call('periods.closeMonth', { companyId: id, month: '2025-03', reason: REASON });
    // Version 1 is right for both only as long as closing a month doesn't raise the company's own
    // version.
    await owner.call('companies.archive', { id, version: 1, reason: REASON });
  }
  // The table keeps this list to the end, so ADA's row doesn't leave the screen after the
  // deletion; the last check has to ask the core again.
  const { companies } = await owner.call('arsiv.liste', {});
  renderInKit(
    <QueryClientProvider client={new QueryClient()}>
      <ArchiveTable<ArchivedCompanyRow>
        namespace="companies"
        noun="şirket"
        isEmpty={false}
        shown={companies}
        columns={ARCHIVED_COMPANY_COLUMNS}
        labelOf={({ code }) => code}
      />
    </QueryClientProvider>,
    { modules: ['yonetim'] },
  );
  const user = userEvent.setup();
  // Ticks BORA too, so that the plan has to part the two.
  await user.click(screen.getByRole('checkbox', { name: 'Görünenlerin tümünü seç' }));
  await user.click(screen.getByRole('button', { name: 'Boş olanları kalıcı sil' }));
  await screen.findByText('Bağlı kaydı olduğu için arşivde kalacak: BORA');
  await user.type(screen.getByRole('textbox', { name: /Gerekçe/ }), REASON);
  await user.click(screen.getByRole('button', { name: 'Kalıcı sil' }));
  // The emptied selection is the sign that the deletion has gone through; reading the list earlier
  // could still find ADA.
  await screen.findByText('Hiç şirket seçili değil');
  expect((await owner.call('arsiv.liste', {})).companies).toMatchObject([{ code: 'BORA' }]);
});

/**
 * Builds the fields that `linkedSummary` reads. Each pair gets a table name of its own, so a
 * repeated label stands for two tables that users know by one name. No pairs give a count of 0 and
 * an empty list.
 */
const linked = (...counts: readonly (readonly [label: string, count: number])[]) => ({
  recordCount: counts.reduce((sum, [, count]) => sum + count, 0),
  tables: counts.map(([label, count], index) => ({ table: `${index}`, label, count })),
});

// In the last case the two B tables add up to 5 and tie with A, which stays ahead because it came
// first and the sort is stable. C follows with 2, and D falls behind the three named kinds, so it
// appears only as one further kind. The total is 5 + 1 + 2 + 4 + 1 = 13.
test.each([
  [linked(), 'Bağlı kayıt yok'],
  [linked(['Mizan', 1200], ['Analiz', 3]), '1.203 kayıt: Mizan: 1.200, Analiz: 3'],
  [
    linked(['A', 5], ['D', 1], ['C', 2], ['B', 4], ['B', 1]),
    '13 kayıt: A: 5, B: 5, C: 2 (+1 kayıt türü daha)',
  ],
])('linked records are summed up by what users call them', (row, text) => {
  expect(linkedSummary(row)).toBe(text);
});

test('the summary tells an empty archive from one without the right to act', () => {
  const none = { companies: [], periods: [] };
  const rights = { canRestore: false, canDelete: false };
  expect(arsivOzeti(none, rights).neOluyor).toEqual(['Arşivde şirket ya da dönem yok.']);
  // Empty and without an archive time, so of the three notes only the one on missing information
  // has a count above 0.
  const company = {
    id: '',
    version: 1,
    code: 'ADA',
    name: 'Işık',
    taxNo: null,
    archivedAt: null,
    archivedBy: null,
    archiveReason: null,
    periodCount: 0,
    ...linked(),
    deletable: true,
    notDeletableReason: null,
  };
  // Arrays have to match in length here, so this also proves that the other notes are left out and
  // that the deletion advice comes before the restoring one.
  expect(arsivOzeti({ companies: [company], periods: [] }, rights)).toMatchObject({
    dikkat: [{ metin: expect.stringContaining('1 kaydın arşive alınma bilgisi bulunamadı') }],
    bekliyor: [expect.stringContaining('silme yetkiniz olmadığı'), expect.stringContaining('salt okunurdur')],
  });
  // Searches the name alone, without the code.
  const find = (ara: string, durum = '') => filterArchived([company], { ara, durum }, ({ name }) => [name]);
  // "ISIK" finds "Işık" because both sides are folded before they are compared. "ışık" matches as
  // well, but `dolu` drops the empty company. "ada" matches only the code, which isn't searched
  // here.
  expect([find('ISIK'), find('ışık', 'dolu'), find('ada')].map(({ length }) => length)).toEqual([1, 0, 0]);
});
