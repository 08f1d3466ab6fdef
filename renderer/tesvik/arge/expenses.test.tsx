/*
 * Runs the whole app against a test core in the same process: records are prepared through the
 * core's own operations, then the page is opened by its address and read as a user would.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { researchProject } from '#main/testing/test-research.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('the deduction’s base is told by expense class', async () => {
  const core = await testCore({ now: '2026-03-20T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  await owner.call('menu.update', { groupId: 'tesvik', enabled: true });
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { project, expense } = researchProject(core.database.db, companyId);
  await owner.call('argeInd.projeBagiKaydet', {
    companyId,
    projectId: project.id,
    beneficiaryPath: 'destekli_proje',
    activityKind: 'arge',
  });
  // Amounts are in minor units. Both expenses share one class and count towards the base, so the
  // class row must show their sum: 70000 + 80000 = 150000, printed as 1.500,00.
  for (const amount of [700_00, 800_00])
    await owner.call('argeInd.giderSinifiKaydet', {
      companyId,
      expenseId: expense(amount, { expenseDate: '2025-06-30' }).id,
      expenseClass: 'ilk_madde',
      deductionBasis: 'esas',
    });
  // Has to come before `render`, so that the page's first calls already reach the core's router.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/tesvik/destek/arge-harcama?yil=%222025%22';
  render(<App />);
  await userEvent.click(await screen.findByText('Sınıflara göre'));
  const row = await screen.findByRole('row', { name: /^İlk madde/ });
  expect(row.textContent).toContain('1.500,00');
});
