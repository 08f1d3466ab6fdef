/*
 * Runs the bulk archive from ticking rows to the result dialog, with the page's calls dispatched
 * to a test core instead of canned answers. One ticked company is filtered out of sight and
 * another is archived behind the page's back, so of three ticks one is left alone, one is skipped
 * and one is archived.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { DataTable } from '#kit/table/data-table.tsx';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { testCore } from '#main/testing/test-core.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { connectPage } from '../app/testing/bridge.ts';
import { useBulkActions } from './use-bulk-actions.tsx';

function Companies({ shown }: { shown: readonly Company[] }) {
  const { column, bar, dialogs } = useBulkActions<Company>({
    namespace: 'companies',
    noun: 'şirket',
    object: 'şirketi',
    shown,
    labelOf: ({ name }) => name,
    actions: { arsivle: { describe: () => '' } },
  });
  return (
    <>
      <DataTable data={shown} columns={[column]} getRowId={({ id }) => id} bulkBar={bar} />
      {dialogs}
    </>
  );
}

test('an action reaches the ticked rows in sight and tells which ones were left out', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  connectPage((name, payload) => core.router.dispatch(name, payload));
  const companies: Company[] = [];
  for (const code of ['ADA', 'BORA', 'CAN'])
    companies.push(await owner.call('companies.create', { code, name: code }));
  const [ada, bora] = companies;
  if (!ada || !bora) throw new Error('Şirketler açılmadı.');
  // The array still holds BORA as it was created. The page will therefore send an outdated record,
  // which is what makes the operation skip it.
  await owner.call('companies.archive', { id: bora.id, version: 1, reason: 'Kapandı' });

  const user = userEvent.setup();
  // Each call makes a new QueryClient, but the component types stay in place, so the rerender
  // keeps the state of Companies and with it the ticks.
  const frame = (shown: readonly Company[]) => (
    <QueryClientProvider client={new QueryClient()}>
      <Companies shown={shown} />
    </QueryClientProvider>
  );
  const { rerender } = renderInKit(frame(companies), { modules: ['yonetim'] });
  await user.click(screen.getByRole('checkbox', { name: 'ADA satırını seç' }));
  expect(screen.getByRole('checkbox', { name: 'Görünenlerin tümünü seç' }).getAttribute('aria-checked')).toBe(
    'mixed',
  );
  await user.click(screen.getByRole('checkbox', { name: 'Görünenlerin tümünü seç' }));
  // CAN stays out of the rows now, though it was ticked: the hook acts on ticked rows that are
  // also in shown.
  rerender(frame([ada, bora]));
  await screen.findByText('2 şirket seçili (görünen 2 şirket)');

  await user.click(screen.getByRole('button', { name: 'Arşive al' }));
  await user.type(await screen.findByRole('textbox', { name: /Gerekçe/ }), 'Faaliyeti bitti');
  // The same name, now on the dialog's confirm button. getByRole throws on two matches, so the
  // bar's button must be hidden from roles while the dialog is open.
  await user.click(screen.getByRole('button', { name: 'Arşive al' }));
  await screen.findByText(/2 kayıttan 1 tanesi işlendi, 1 tanesi atlandı/);
  await user.click(screen.getByRole('button', { name: 'Tamam' }));
  await waitFor(() => screen.getByText('Hiç şirket seçili değil'));
  // Archived companies are not in the plain list. CAN alone is left, which proves that the hidden
  // tick was not acted on.
  expect(await owner.call('companies.list', {})).toMatchObject([{ code: 'CAN' }]);
});
