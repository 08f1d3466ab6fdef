import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('the published form of the balance sheet names the cash that is overdrawn', async () => {
  const { core, run } = await testAnalyses();
  const { id } = await run(2025, [
    ['100', '', '374569,45'],
    ['120', '500000'],
    ['500', '', '125430,55'],
  ]);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = `/analiz/mali-tablolar?calistirma=${id}`;
  render(<App />);
  await screen.findByText('Aktif (Varlıklar)');
  expect(screen.getByText(/^Alacak bakiyesi veren nakit/).textContent).toContain('100 (374.569,45 ₺)');
});
