/*
 * Opens the audit trail in the rendered app over a test core and checks a company cell and the
 * text of the start day.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('each row names its company, and a year that is still being typed hides no row', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  // Two are needed: the screen adds its company column for more than one company.
  for (const code of ['ADA', 'BORA']) await owner.call('companies.create', { code, name: `${code} A.Ş.` });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  // A date input gives the year 0202 once 202 has been typed.
  window.location.hash = '/yonetim/denetim-izi?from=0202-01-15';
  render(<App />);
  await screen.findByRole('cell', { name: 'BORA A.Ş.' });
  expect(screen.getByLabelText('Başlangıç günü')).toHaveProperty('value', '0202-01-15');
});
