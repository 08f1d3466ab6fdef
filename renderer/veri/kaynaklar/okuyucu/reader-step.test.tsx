/*
 * Takes ReaderStep and then NetworkStep through one rendered tree, with their calls dispatched to
 * a test core's router and a fake SQL driver behind it. The sources that the first step hands to
 * onReady become the input of the second. One save is made to fail on purpose, so the way back
 * from a half-finished attempt is covered too.
 */
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { setKaynakTestHooks } from '#main/kaynak/runtime.ts';
import { FakeSqlDriver } from '#main/testing/sql/fake-server.ts';
import { fixtureDatabase, WRITER_PERMISSIONS } from '#main/testing/sql/fixture-server.ts';
import { openKeyProtector, testCore } from '#main/testing/test-core.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { localTarget } from '../sunucu/target.ts';
import { NetworkStep } from './network-step.tsx';
import { ReaderStep } from './reader-step.tsx';

test('a password whose saving failed halfway is saved by the next try, and each source is then tested', async () => {
  const core = await testCore({ platform: { keyProtector: openKeyProtector } });
  const owner = await core.signedIn('sahip');
  // B's login may write, so its test is to end as 'reddedildi' while A's ends as 'hazir'.
  const databases = [fixtureDatabase('A'), { ...fixtureDatabase('B'), probe: WRITER_PERMISSIONS }];
  setKaynakTestHooks(core.router, { driver: new FakeSqlDriver({ databases }) });
  const { id: companyId } = await owner.call('companies.create', { code: 'A', name: 'Ada' });
  const source = (database: string) =>
    owner.call('kaynak.olustur', {
      companyId,
      name: database,
      program: 'zirve',
      connection: { host: 'localhost', database },
    });
  const sources = [await source('A'), await source('B')];
  let updates = 0;
  // The counter rises for kaynak.guncelle alone. Update 1 saves A; update 2, for B, gets an empty
  // payload and fails. The second click makes updates 3 and 4, and A then has to go out with the
  // version that update 1 gave it.
  connectPage((name, payload, context) =>
    core.router.dispatch(name, name === 'kaynak.guncelle' && ++updates === 2 ? {} : payload, context),
  );
  const user = userEvent.setup();
  const onReady = vi.fn<(sources: DataSource[]) => void>();
  const place = { meta: {}, target: localTarget(null) };
  const { rerender } = renderInKit(
    <ReaderStep
      {...place}
      sources={sources}
      program="zirve"
      status="bekliyor"
      message={null}
      onReady={onReady}
      onSkip={vi.fn()}
    />,
  );
  await user.click(screen.getByText(/Okuyucu kullanıcı zaten var/));
  const field = screen.getByLabelText('Okuyucu parolası');
  await user.type(field, 'okur');
  await user.click(screen.getByRole('button', { name: 'Parolayı kaydet' }));
  // Waits for the failure to show, since the button is disabled while the first attempt runs.
  await waitFor(() => expect(field.getAttribute('aria-invalid')).toBe('true'));
  await user.click(screen.getByRole('button', { name: 'Parolayı kaydet' }));
  await waitFor(() => expect(onReady).toHaveBeenCalledOnce());

  const onSourcesChange = vi.fn();
  const ready = onReady.mock.calls[0]?.[0] ?? [];
  // Empty `tests` make the step begin by itself, so nothing is clicked here.
  rerender(
    <NetworkStep
      {...place}
      sources={ready}
      tests={{}}
      network={null}
      onTests={vi.fn()}
      onNetwork={vi.fn()}
      onSourcesChange={onSourcesChange}
    />,
  );
  // The outer brackets stand for the calls, the next for the arguments of the one call, the inner
  // for its two sources in order.
  await waitFor(() =>
    expect(onSourcesChange.mock.calls).toMatchObject([[[{ status: 'hazir' }, { status: 'reddedildi' }]]]),
  );
});
