/*
 * Runs the real `App` against a test core and follows notifications from the bell to their
 * screens. The alerts are written straight into the core's database, the page's calls are
 * dispatched to the core's router, and the company picker's label then tells which company was
 * selected.
 */
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { systemContext } from '#main/db/history/save.ts';
import { raiseAlert } from '#main/db/stores/bildirim/alerts.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app.tsx';
import { connectPage } from '../../testing/bridge.ts';

// Two ways in are covered: from another company, and from the view of all companies.
test('a notice leads to its company, from all companies too where its screen shows a single one', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  await owner.call('companies.create', { code: 'ADA', name: 'Ada Ticaret' });
  const { id: companyId } = await owner.call('companies.create', { code: 'BETA', name: 'Beta Gıda' });
  // Shared by both alerts, which differ in kind, table and title and so lead to different screens.
  const alert = { severity: 'kritik', companyId, entityId: companyId } as const;
  const repo = systemContext(core.database.db, TEST_TIME);
  raiseAlert(repo, { ...alert, kind: 'bulgu', entityTable: 'findings', title: 'BETA · açık bulgu' });
  raiseAlert(repo, { ...alert, kind: 'kpi', entityTable: 'kpi_alerts', title: 'BETA · cari oran' });
  addUser(core, 'ayse', { role: 'sahip', allCompanies: true });
  // Must be in place before `App` renders, since its calls are answered through this.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  await core.call('auth.login', { username: 'ayse', password: TEST_PASSWORD });
  window.location.hash = '/';
  render(<App />);

  const user = userEvent.setup();
  // Finding the picker by this name is itself the check, as its label carries the selected
  // company.
  const selected = async (name: string) => screen.findByRole('button', { name: `Şirket: ${name}` });
  // The bell is matched by the start of its label, because the rest changes with the counts.
  const follow = async (label: RegExp) => {
    await user.click(await screen.findByRole('button', { name: /^Bildirimler/ }));
    await user.click(await screen.findByRole('button', { name: label }));
  };
  // The start is Ada, so arriving at Beta proves that the link switched the company.
  await selected('Ada Ticaret');
  await follow(/^Risk Masasını aç/);
  await user.click(await selected('Beta Gıda'));
  await waitFor(() => expect(window.location.hash).toContain('risk-masasi?donem=hepsi'));

  // Each round needs the company menu open at its start. The click on the Beta picker that ends
  // the previous step opens it, both before the loop and at the end of a round.
  for (const label of [/^Trend ve KPI Alarmları/, /^Risk Masasını aç/]) {
    await user.click(await screen.findByRole('menuitemradio', { name: 'Tüm şirketler' }));
    await selected('Tüm şirketler');
    await follow(label);
    await user.click(await selected('Beta Gıda'));
  }
});
