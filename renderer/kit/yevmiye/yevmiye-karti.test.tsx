/*
 * Checks the journal card against a test core whose saving is held back, so that two choices
 * overlap. The second choice is made while the first is still on its way, and in the end both must
 * be stored for the company.
 */
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { choiceList, combinations } from '#shared/vergi/yevmiye/choices.ts';
import { connectPage } from '../../app/testing/bridge.ts';
import { renderInKit } from '../testing/kit-frame.tsx';
import { YevmiyeKarti } from './yevmiye-karti.tsx';

test('a choice made while another is being saved is kept, too', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // Stands for a slow save: the handler waits on it before dispatching, and it is resolved only
  // after both choices are made.
  const disk = Promise.withResolvers<void>();
  connectPage(async (name, ...call) => {
    if (name === 'muhasebe.tercihKaydet') await disk.promise;
    return core.router.dispatch(name, ...call);
  });
  const keys = ['giderYeri', 'kkegIzleme'];
  // One variant for each combination of the two choices, so an entry remains whichever options are
  // picked. The lines are empty because the test looks at the choices alone.
  const journal = combinations(keys).map((selection) => ({
    key: 'gider',
    title: 'Gider',
    description: '',
    date: null,
    lines: [],
    basis: '',
    choices: choiceList(keys, selection),
  }));
  renderInKit(<YevmiyeKarti journal={journal} companyId={companyId} />);
  const user = userEvent.setup();
  for (const [field, option] of [
    ['Gider hesabı', /^760/],
    ['KKEG’nin izlendiği yer', /^Nazım/],
  ] as const) {
    await user.click(await screen.findByRole('combobox', { name: field }));
    await user.click(await screen.findByRole('option', { name: option }));
  }
  // From here on the saves go through at once.
  disk.resolve();
  await waitFor(async () =>
    expect(await owner.call('muhasebe.tercihler', { companyId })).toMatchObject({
      secimler: { giderYeri: '760', kkegIzleme: 'nazim' },
    }),
  );
});
