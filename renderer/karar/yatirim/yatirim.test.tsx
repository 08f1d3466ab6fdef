/*
 * Follows a case from typed inputs through calculation to saving, and checks some form helpers by
 * themselves. The tests that render App first connect the page to the router of a seeded core and
 * set the hash, so calls from the page are answered by that core and the wanted form opens. The
 * other tests pass form texts in Turkish notation straight to the helpers.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { YATIRIM_WACC_ORNEK } from '#shared/karar/yatirim/analysis/samples.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';
import { acceptedOf, badgeOf } from './frame/badges.ts';
import { withoutRow } from './frame/values.ts';
import { grownFlows } from './tools/fizibilite-values.ts';

test('a saved WACC becomes a project’s target, and its source survives saving twice', async () => {
  const { core, owner } = await testAnalyses({ seeded: true });
  // Saved before the page opens, so that the picker further down has a WACC case to offer.
  await owner.call('yatirim.kaydet', {
    title: 'Grup',
    analysis: { kind: 'wacc', input: YATIRIM_WACC_ORNEK },
  });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/karar/yatirim/fizibilite';
  render(<App />);
  const user = userEvent.setup();
  await user.click(await screen.findByTestId('yatirim-ornek'));

  // On the way from 5 to 12 the count is 1 for a moment.
  const count = screen.getByLabelText(/^Dönem sayısı/);
  // The count ends at 5 again; the amounts expected below show whether the sample's flows came
  // through the detour.
  await user.clear(count);
  await user.type(count, '12');
  await user.clear(count);
  await user.type(count, '5');
  await user.click(screen.getByLabelText('Hedef getiriyi WACC dosyasından al'));
  // The option's text may sit in the option itself or in an element within it, so the selector
  // accepts both.
  await user.click(await screen.findByText(/^Grup · %29,76/, { selector: '[role=option] *, [role=option]' }));
  await user.click(screen.getByTestId('yatirim-hesapla'));
  // Waits for the calculation to arrive; the second figure belongs to the same card and can then
  // be read at once.
  expect((await screen.findByTestId('yatirim-nbd')).textContent).toContain('59.695,56');
  expect(screen.getByTestId('yatirim-ivo').textContent).toContain('17,27');

  // Saving would put the calculated values back over those typed since.
  const rate = screen.getByLabelText(/^Yıllık iskonto oranı/);
  // One added digit is enough to block saving, and taking it away again lets the loop below save.
  await user.type(rate, '0');
  expect(screen.getByText('Kaydet').closest('button')?.disabled).toBe(true);
  await user.type(rate, '{Backspace}');

  // The second round saves again without an edit. Waiting for the version text keeps it from
  // starting before the first save is done.
  for (const version of [1, 2]) {
    await screen.findByTestId('yatirim-nbd');
    await user.click(screen.getByText('Kaydet'));
    // The page and the dialog both have a "Kaydet", so this search is limited to the dialog.
    await user.click(within(await screen.findByRole('dialog')).getByText('Kaydet'));
    await screen.findByText(new RegExp(`sürüm ${version} ·`));
  }
  const [saved] = await owner.call('yatirim.liste', { kind: 'fizibilite' });
  // The 29,76 percent picked above is stored as the fraction 0.297600. An array in toMatchObject
  // must also agree in length, so exactly one suggestion may be left.
  expect((await owner.call('yatirim.ayrinti', { id: saved?.id ?? '' })).case.analysis?.input).toMatchObject({
    targetReturn: '0.297600',
    suggestions: [{ source: { label: 'Kayıtlı WACC dosyasından: WACC dosyası: Grup' } }],
  });
  expect(screen.queryByText(/^Girdiler değişti/)).toBeNull();
});

test('a suggestion for another forecast method is no source of the valuation', async () => {
  const { core, run } = await testAnalyses({ seeded: true });
  // The rows balance: 900 against 600 + 300.
  await run(2025, [
    ['120', '900'],
    ['320', '', '600'],
    ['600', '', '300'],
  ]);
  // Keeps each calculation's payload and still passes the call on, so the page gets its usual
  // answer.
  const sent: unknown[] = [];
  connectPage((name, payload, context) => {
    if (name === 'yatirim.hesapla') sent.push(payload);
    return core.router.dispatch(name, payload, context);
  });
  window.location.hash = '/karar/yatirim/dcf';
  render(<App />);
  const user = userEvent.setup();
  await user.click(await screen.findByTestId('yatirim-ornek'));
  for (const offer of ['Net satışlar', 'İşletme sermayesi'])
    await user.click(await screen.findByLabelText(`${offer} önerisini kullan`));
  await user.click(screen.getByTestId('yatirim-hesapla'));
  await screen.findByTestId('yatirim-sonuc');
  // Two offers were accepted, but only the one for sales may be sent. The lengths count here too:
  // one calculation with one suggestion.
  expect(sent).toMatchObject([{ analysis: { input: { suggestions: [{ field: 'firstYearSales' }] } } }]);
});

// The typed texts equal those of the badges, so only the currency can make a difference: both
// count in TRY, and in USD the rate alone.
test('an amount taken from the books counts as theirs only in their currency, a rate in any', () => {
  const badge = (unit: 'para' | 'yuzde', text: string) =>
    badgeOf(
      'alan',
      { label: '', sourceLabel: '', figure: { value: '1', status: 'kesin', unit, sources: [] } },
      text,
      '',
      'TRY',
    );
  const acceptedIn = (currency: string) =>
    acceptedOf(
      { netDebt: badge('para', '870.000,00'), rate: badge('yuzde', '25') },
      { netDebt: '870.000,00', rate: '25', currency },
    ).length;
  expect([acceptedIn('TRY'), acceptedIn('USD')]).toEqual([2, 1]);
});

// The first period takes the base as it is. Then 1.000 × 1,105 = 1.105, and × 1,105 again =
// 1.221,025, rounded to 1.221,03.
test('revenues grow from their base, and costs without one stay as they are', () => {
  expect(grownFlows({ periodCount: '3', revenueBase: '1.000', revenueGrowth: '10,5' }).change).toEqual({
    'revenues.1': '1.000,00',
    'revenues.2': '1.105,00',
    'revenues.3': '1.221,03',
  });
});

test('the rows behind a removed one move up and leave nothing behind', () => {
  // Index 1 is B, so C moves into its place. The result is laid over the old values, so the last
  // key must be overwritten with undefined, which toEqual treats as absent.
  const values = { peers: '3', 'peers.0.name': 'A', 'peers.1.name': 'B', 'peers.2.name': 'C' };
  expect({ ...values, ...withoutRow(values, 'peers', ['name'], 1) }).toEqual({
    peers: '2',
    'peers.0.name': 'A',
    'peers.1.name': 'C',
  });
});
