/*
 * Checks the way from a discovery to a stored mapping, once through the rendered panel and once
 * through the form functions alone. In the first test the panel's calls go through the connected
 * page to the live core's router, and the outcome is read back with the owner's own calls. Its
 * steps build on each other: the save needs the proposal that the discovery brings, and the last
 * check needs the profile stored at the start.
 */
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { FIXTURE_MAPPING } from '#main/testing/sql/fixture-server.ts';
import { jobId, liveSourceCore } from '#main/testing/sql/live-source.ts';
import { sourceMappingSchema } from '#shared/kaynak/mapping/schema.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { DiscoveryPanel } from './discovery-panel.tsx';
import { buildMapping, stateFromMapping } from './mapping-form.ts';

test('a discovery proposes a mapping that can be saved as it stands', async () => {
  const user = userEvent.setup();
  const { core, owner, companyId, fields, source } = await liveSourceCore();
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  // This second source gets a saved mapping of its own, so that there is another profile to switch
  // to at the end.
  const other = await owner.call('kaynak.olustur', { companyId, ...fields });
  await owner.call('kaynak.kesif', { sourceId: other.id, jobId });
  const order = { sourceId: other.id, version: other.version, name: 'Başka', mapping: FIXTURE_MAPPING };
  const { profileId } = (await owner.call('kaynak.eslemeKaydet', order)).source;
  const { rerender } = renderInKit(<DiscoveryPanel source={await source()} />, owner.user);
  await user.click(await screen.findByRole('button', { name: 'Keşfi başlat' }));
  await user.type(await screen.findByLabelText('Kapanış fişi türleri'), 'KAPANIS, K');
  // Moving the clock to 09:05 makes the renewed discovery recognisable: the wait for a status text
  // ending in ":05" can't be met by the first one.
  core.setNow('2026-01-15T09:05:00.000Z');
  await user.click(screen.getByRole('button', { name: 'Keşfi yenile' }));
  await screen.findByText(/ tablo · .*:05$/);
  await user.click(screen.getByRole('button', { name: 'Eşlemeyi kaydet' }));
  const saved = async () => {
    const profiles = await owner.call('kaynak.profiller', {});
    return profiles.find(({ name }) => name === `${fields.name} eşlemesi`)?.mapping;
  };
  // The typed "KAPANIS, K" must survive the renewal and come out as two values, while amount and
  // side are null because the debit and credit pair wins.
  await waitFor(async () =>
    expect(await saved()).toMatchObject({
      lines: {
        columns: { ...FIXTURE_MAPPING.lines.columns, amount: null, side: null },
        closingValues: ['KAPANIS', 'K'],
      },
      accounts: FIXTURE_MAPPING.accounts,
    }),
  );

  // Another profile was chosen meanwhile.
  rerender(<DiscoveryPanel source={{ ...(await source()), profileId }} />);
  // The form is kept per profile, so the field now shows that profile's value and not the text
  // typed before.
  await waitFor(() =>
    expect(screen.getByLabelText<HTMLInputElement>('Kapanış fişi türleri').value).toBe('KAPANIS'),
  );
});

test('a stored mapping passes through the form unchanged', () => {
  const single = { amount: 'TUTAR', side: 'YON' };
  const sideValues = { debit: ['B', '1'], credit: ['A'] };
  const mapping = sourceMappingSchema.parse({
    lines: {
      table: 'S',
      columns: { accountCode: 'KOD', ...single },
      sideValues,
      openingValues: ['A'],
      header: {
        schema: 'muh',
        table: 'B',
        lineKey: 'BID',
        headerKey: 'ID',
        columns: { date: 'GUN', voucherType: 'TUR' },
      },
    },
    filter: { column: 'FIRMA', value: '7', on: 'baslik' },
    customers: { table: 'C', columns: { code: 'K', title: 'U' } },
    customerMoves: { table: 'H', columns: { customerCode: 'K', date: 'T', ...single }, sideValues },
  });
  // Covers what the discovery can't propose: a header table, a filter on it, and single amounts
  // with side values, where ['B', '1'] becomes "B, 1" and has to split back.
  expect(buildMapping(stateFromMapping(mapping))).toEqual(mapping);
});
