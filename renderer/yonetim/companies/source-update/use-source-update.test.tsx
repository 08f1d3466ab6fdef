/*
 * Checks through the rendered window which sources the hook offers. Two sources are saved for one
 * company in a test core, and the page's calls are dispatched to it, so the real list is filtered.
 * A window without a source picker shows that just one was left.
 */
import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { dataSources } from '#main/db/schema/index.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { useSourceUpdate } from './use-source-update.tsx';

/**
 * The hook hands back its window as a node, so a component is needed to call it and render that
 * node.
 */
function Opener({ company }: { company: Company }) {
  const { ask, window } = useSourceUpdate();
  return (
    <>
      <button type="button" onClick={() => ask(company)}>
        Aç
      </button>
      {window}
    </>
  );
}

test('a transferred backup file, which has no firm card to read, isn’t offered beside the database', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const company = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const repo = systemContext(core.database.db, TEST_TIME);
  // Shared by both rows, which leaves program and kind as the telling difference. The second row
  // names no kind and relies on the saved default being the one the hook lets through.
  const source = { companyId: company.id, host: 'SUNUCU', status: 'hazir' } as const;
  saveWithHistory(dataSources, { ...source, name: 'GMS yedeği', program: 'gms', kind: 'dosya' }, repo);
  saveWithHistory(dataSources, { ...source, name: 'Zirve', program: 'zirve' }, repo);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));

  renderInKit(<Opener company={company} />, owner.user);
  await userEvent.click(screen.getByText('Aç'));
  // The window appears only once the source list has been fetched, so the button has to be awaited
  // before the picker's absence means anything.
  await screen.findByRole('button', { name: 'Firma kartını oku' });
  // With a single source there is nothing to choose.
  expect(screen.queryByRole('combobox')).toBeNull();
});
