/*
 * Walks through the import wizard as a user would, with a real CSV file in a test folder and the
 * core answering in the same process. openList prepares a company, a period and the file and stops
 * once the file is read; the tests then move with press, which waits until a button can be used.
 * They cover how long consent lasts, how warnings are listed, how entries are left out and taken
 * back, and how columns are corrected.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { testCore, testFolder } from '#main/testing/test-core.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { DbsIceAktarma } from './dbs-ice-aktarma.tsx';

const user = userEvent.setup();
/**
 * A button may be blocked by the disabled property or by aria-disabled, and both must clear first:
 * the way forward stays shut while the preview is being prepared.
 */
const press = async (name: string) => {
  const button = await screen.findByRole<HTMLButtonElement>('button', { name });
  await waitFor(() => expect(button.disabled || button.getAttribute('aria-disabled') === 'true').toBe(false));
  await user.click(button);
};

/** As what its columns are read, a list's first month says. */
const trust = async () => user.click(await screen.findByRole('checkbox', { name: /okunan doğru/ }));

/** Into the book of a new company. */
async function openList(text: string): Promise<void> {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', {
    code: 'ADA',
    name: 'Ada',
    companyType: 'SAHIS',
    bookType: 'isletme',
  });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const path = join(testFolder(), 'liste.csv');
  writeFileSync(path, text);
  // Queued before the button is pressed, since the pick takes its path from here instead of a
  // dialog.
  core.shell.picks.push([path]);
  connectPage((name, payload) => core.router.dispatch(name, payload));
  renderInKit(<DbsIceAktarma {...{ companyId, periodId }} onImported={() => {}} />, owner.user);

  await press('Dosya seç');
  // The name appears in the step and in the summary, so a search for a single match would fail.
  await screen.findAllByText('liste.csv');
}

test('consent to repeated document numbers holds for the entries that were shown', async () => {
  // Both rows agree in "Belge No" and in "Diğer", so they repeat under either mapping. The consent
  // box is therefore there both times, and just its state can differ.
  await openList('Tarih;Belge No;Kayıt Türü;Tutar;Diğer\n07.01.2025;A1;Satış;5;B1\n07.01.2025;A1;Satış;5;B1');
  for (const _ of ['Eşleme', 'Önizleme']) await press('İleri');
  await trust();
  await press('İleri');
  // Searching by the checked state makes the test wait for that state, not merely for the box.
  const consent = (checked: boolean) => screen.findByRole('checkbox', { name: /Tekrarlı belge/, checked });
  await user.click(await consent(false));
  await consent(true);
  for (const _ of ['Önizleme', 'Eşleme']) await press('Geri');
  await user.click(await screen.findByRole('combobox', { name: /^Belge no/i }));
  await user.click(await screen.findByRole('option', { name: /Diğer/ }));
  await press('İleri');
  // The trust given earlier belonged to the former preview, so the way on is shut until it is
  // given again.
  await trust();
  await press('İleri');
  // The new mapping brought another preview, and consent to the former one does not carry over.
  await consent(false);
});

test('each warning about a list stands by itself', async () => {
  await openList(
    'Tarih;Açıklama;Gelir;Gider\n05.01.2025;Dükkan kirası (net);40.000;\n07.01.2025;Eve kombi;;25.000',
  );
  for (const _ of ['Eşleme', 'Önizleme']) await press('İleri');
  // The patterns are anchored at the start, so two warnings run together in one item would leave
  // the second without a match.
  const warnings = await screen.findAllByRole('listitem');
  for (const start of [/^1 kayıt demirbaş alımı olabilir/, /^1 kira net yazılmış/])
    expect(warnings.filter(({ textContent }) => start.test(textContent))).toHaveLength(1);
});

test('what a question names is left out with one control, and taken after all', async () => {
  await openList('Tarih;Açıklama;Gelir;Gider\n05.01.2025;Satış;900;\n07.01.2025;Kredi ödemesi;;250');
  for (const _ of ['Eşleme', 'Önizleme']) await press('İleri');
  const leave = (checked: boolean) => screen.findByRole('checkbox', { name: 'Bu kaydı alma', checked });
  await user.click(await leave(false));
  // The total left out appears after the preview has been asked again without the entry.
  await screen.findByText('almadığınız 1 gider 250,00 ₺');
  await user.click(await leave(true));
  // The line goes away once the next preview arrives, so its absence has to be waited for.
  await waitFor(() => expect(screen.queryByText(/^almadığınız/)).toBeNull());
  await leave(false);
});

test('a new seller is left out without a question, and taken after all', async () => {
  await openList(
    'Satıcı;Fatura No;Fatura Tarihi;Kayıt Türü;Matrah;KDV;Toplam\nTAN GIDA;A1;05.01.2025;Alış;900;180;1080\nPEGASUS;B7;07.01.2025;Alış;250;50;300',
  );
  for (const _ of ['Eşleme', 'Önizleme']) await press('İleri');
  await user.click(await screen.findByText('Özel ya da yıllarca kullanılacak olanı alma'));
  // The amount beside the seller is the base of 250, not the total of 300 with its VAT of 50.
  const leave = (checked: boolean) => screen.findByRole('checkbox', { name: 'PEGASUS 250,00 ₺', checked });
  await user.click(await leave(false));
  await screen.findByText('almadığınız 1 gider 250,00 ₺');
  await user.click(await leave(true));
  await waitFor(() => expect(screen.queryByText(/^almadığınız/)).toBeNull());
});

test('a column that is read wrongly is put right beside the question, and the list is read anew', async () => {
  await openList('Tarih;Satış;Kira;Kasa\n05.01.2025;900;250;500,5\n07.01.2025;700;120;400');
  for (const _ of ['Eşleme', 'Önizleme']) await press('İleri');
  const choose = async (column: string, side: string) => {
    const columns = await screen.findByRole('radiogroup', { name: column });
    await user.click(within(columns).getByRole('radio', { name: side }));
  };
  // Whoever is quick doesn't wait for each answer.
  await choose('Kira', 'Gelir');
  // Chosen while the first answer may still be on its way; the second request must carry the first
  // choice along, or "Kira" would fall back to its former side.
  await choose('Kasa', 'Gider');
  // The sums show both choices at work: 900 + 700 = 1.600 and 250 + 120 = 370 as income, 500,50 +
  // 400 = 900,50 as expense.
  await screen.findByText(/Gelir: “Satış” 1\.600,00 ₺, “Kira” 370,00 ₺; KDV yok Gider: “Kasa” 900,50 ₺/);
  await trust();
  // Passes only if the corrected list can go on to the last step, as press waits for the button to
  // be enabled.
  await press('İleri');
});
