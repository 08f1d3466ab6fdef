/*
 * Renders the quality card against the application's own router and test analyses instead of
 * canned answers, so the query, the cut of the list and the link are tested together.
 */
import { screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { connectPage } from '../../app/testing/bridge.ts';
import { KapanisKaliteKarti } from './kapanis-kalite-karti.tsx';

test("a period's card lists five of its open items and leads to the list of its run", async () => {
  const { core, run } = await testAnalyses();
  // Five accounts of 100 make 500 on one side; 50, 150 and 300 on the other balance them.
  const assets = ['121', '131', '153', '253', '770'].map((code) => [code, '100'] as const);
  const { id, periodId } = await run(
    2025,
    [...assets, ['335', '', '50'], ['500', '', '150'], ['600', '', '300']],
    6,
  );
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  renderInKit(<KapanisKaliteKarti periodId={periodId} />);

  await screen.findByText(/6 yapılmamış görünüyor/);
  const card = within(screen.getByRole('region', { name: 'Kapanış kalite kartı' }));
  // The headline speaks of six items while only five are listed, which proves the cut.
  expect(card.getAllByRole('listitem')).toHaveLength(5);
  screen.getByText(/^Ara dönem \(6 ay\)/);
  await userEvent.click(screen.getByRole('button', { name: 'Kapanış Kontrol Listesi' }));
  // The card was given a period only, so the run id in the address must have come from the answer.
  expect(window.location.hash).toBe(`#/analiz/kapanis-kontrol?calistirma=${id}`);
});
