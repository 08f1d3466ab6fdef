/*
 * Renders the suggestion box over a test core, so that a click travels through the bridge and
 * router to the stored company. The card starts with 62.01 from a tax plate and is offered 46.51
 * from a declaration. Writing has to stay disabled until the checkbox is ticked, after which the
 * card holds the new code and source.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { buildNaceSuggestion } from '#shared/sirket/companies/nace-suggestion.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { NaceOnerisi } from './nace-suggestion-box.tsx';

test('a code from a weaker source replaces the confirmed one only after the user says so', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  // Sent along with the new company, this gives its code a source that the later suggestion can
  // conflict with.
  const naceOnerisi = { source: 'vergi_levhasi', detail: 'levha.pdf' } as const;
  const company = await owner.call('companies.create', {
    code: 'ADA',
    name: 'Ada',
    naceCode: '62.01',
    naceOnerisi,
  });
  connectPage((name, payload) => core.router.dispatch(name, payload));
  // The builder gets the company as well, since the conflict comes from comparing its present
  // source with the offered one.
  const suggestion = buildNaceSuggestion({
    code: '46.51',
    name: null,
    evidence: null,
    source: 'beyanname',
    detail: '2025/12 KDV',
    classification: null,
    confidence: 'orta',
    warnings: [],
    fileId: null,
    company,
  });
  const onConfirmed = vi.fn();
  render(
    <QueryClientProvider client={new QueryClient()}>
      <NaceOnerisi
        companyId={company.id}
        companyVersion={company.version}
        suggestion={suggestion}
        onConfirmed={onConfirmed}
        onCancel={() => {}}
      />
    </QueryClientProvider>,
  );
  const user = userEvent.setup();
  const write = screen.getByRole('button', { name: 'Şirket kartına yaz' });
  expect(write).toHaveProperty('disabled', true);
  await user.click(screen.getByLabelText('Karttaki onaylı kodu değiştir'));
  await user.click(write);
  // The click returns before the mutation has answered, so the stored company is read only after
  // the callback has run.
  await vi.waitFor(() => expect(onConfirmed).toHaveBeenCalled());
  expect(await owner.call('companies.get', { id: company.id })).toMatchObject({
    naceCode: '46.51',
    naceSource: 'beyanname',
  });
});
