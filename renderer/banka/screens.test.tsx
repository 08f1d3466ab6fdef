/*
 * Drives the whole application through its screens, with a real core behind the page instead of
 * mocked answers. Each test signs in afresh, opens a screen by its hash and works the forms by
 * role and label as a user would. The owner returned by signedIn calls the core directly, which
 * serves to prepare records, to act as a second session and to check what was stored. The small
 * helpers wait for their elements, so steps need no pauses of their own.
 */
import { cleanup, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../app/app.tsx';
import { connectPage } from '../app/testing/bridge.ts';

const user = userEvent.setup();

/**
 * Two users share one core: owner acts through direct calls, ayse is the user the page works as.
 * She must be added before the login, and the page must be connected before App is rendered, or
 * its first calls would have nowhere to go.
 */
async function signedIn() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada Ticaret' });
  addUser(core, 'ayse', { role: 'sahip', allCompanies: true });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  await core.call('auth.login', { username: 'ayse', password: TEST_PASSWORD });
  return { owner, companyId };
}

/**
 * Unmounts the earlier App first, since two of them in one document would make the queries
 * ambiguous. The hash is set before rendering, so the application starts on the wanted screen.
 */
function open(hash: string) {
  cleanup();
  window.location.hash = hash;
  render(<App />);
}

/** An empty list repeats the heading's button. */
async function press(name: string) {
  // findAllByRole accepts several matches and rejects when there are none in time, so a missing
  // button fails the test here.
  const [button] = await screen.findAllByRole('button', { name });
  if (button) await user.click(button);
}

/**
 * Looks inside the open dialog, because a filter or column behind it may bear the same label. It
 * expects a single dialog.
 */
const field = async (label: RegExp) => within(await screen.findByRole('dialog')).findByLabelText(label);

/**
 * The field is looked up again for typing, in case clearing it made the form draw a new element.
 */
async function fill(label: RegExp, text: string) {
  await user.clear(await field(label));
  await user.type(await field(label), text);
}

/**
 * The options are sought in the whole document and not within the dialog, so it does not matter
 * where the list is rendered.
 */
async function choose(label: RegExp, name: string) {
  await user.click(await field(label));
  await user.click(await screen.findByRole('option', { name }));
}

// Follows one loan from an empty database to the monthly table, so each step relies on the records
// of the one before.
test('a bank, its account and a loan with its plan are entered, and the monthly risks show them', async () => {
  const { owner, companyId } = await signedIn();

  open('/banka/bankalar');
  await press('Yeni banka');
  await fill(/^Banka unvanı/, 'Ova Bank A.Ş.');
  await fill(/^Kısa ad/, 'Ova');
  await press('Kaydet');
  await user.click(await screen.findByText('Ova Bank A.Ş.'));
  await press('Yeni hesap');
  await user.type(await screen.findByLabelText(/^Hesap adı/), 'Ana hesap');
  await press('Kaydet');
  await screen.findByText('Ana hesap');

  open('/banka/urun-riskleri');
  await press('Yeni ürün');
  await choose(/^Banka/, 'Ova');
  await choose(/^Ürün türü/, 'Taksitli ticari kredi');
  await fill(/^Kullanılan tutar/, '30.000');
  await press('Kaydet');
  // The first save is turned down with this message, as an instalment loan needs its frequency.
  // The dialog stays open and is saved again once that is chosen.
  await screen.findByText(/^Taksitli ticari kredi için taksit sıklığını/);
  await choose(/^Taksit sıklığı/, 'Aylık');
  await press('Kaydet');

  await screen.findByRole('dialog', { name: 'Taksit planı' });
  // The last day of January is chosen on purpose: the next month has no 31st, so the second
  // instalment must fall on 28.02.2026 and the third return to 31.03.2026.
  await fill(/^İlk taksit vadesi/, '2026-01-31');
  await fill(/^Taksit sayısı/, '3');
  await fill(/^Taksit tutarı/, '11.000,50');
  await press('Taksitleri oluştur');
  // Changes the third instalment alone, to show that a generated plan can be corrected before it
  // is saved.
  await fill(/^3\. taksit: Taksit/, '11.001');
  await press('Planı kaydet');
  await screen.findByText('28.02.2026');
  // The remaining amount is the sum of the plan and not the 30.000 used: 11.000,50 + 11.000,50 +
  // 11.001 = 33.002. The maturity is the date of the last instalment.
  expect(await owner.call('products.list', { companyId })).toMatchObject([
    { maturityDate: '2026-03-31', usedAmountMinor: 30_000_00, remaining: { value: '33002' } },
  ]);

  open('/banka/aylik-riskler');
  // The corrected third instalment must reach the monthly table, not the amount first generated.
  await screen.findAllByText(/11\.001,00/);
});

test('a conflict shows what another session has saved, and a covenant takes its threshold in percent', async () => {
  const { owner, companyId } = await signedIn();
  const bank = await owner.call('banks.create', { name: 'Ova Bank', shortName: 'Ova' });

  open('/banka/kovenantlar');
  await press('Yeni kovenant');
  await fill(/^Kovenant adı/, 'Özkaynak');
  await choose(/^Metrik/, 'Özkaynak Oranı');
  // Typed as 30, shown as %30,0 and stored as the ratio 0.3.
  await fill(/^Eşik/, '30');
  await press('Kaydet');
  await screen.findByText('en az %30,0');
  expect(await owner.call('covenants.list', { companyId })).toMatchObject([{ threshold: '0.3' }]);

  open('/banka/bankalar');
  await user.click(await screen.findByRole('button', { name: /Ova Bank.*eylem|Satır eylemleri/ }));
  await user.click(await screen.findByRole('menuitem', { name: 'Düzenle' }));
  await fill(/^Banka unvanı/, 'Ova Bankası');
  // The owner saves the same bank while the drawer is open, so the page's own save below rests on
  // an outdated record and must end in the conflict dialog.
  await owner.call('banks.update', { ...bank, name: 'Ova Katılım' });
  await press('Kaydet');
  const conflict = within(await screen.findByRole('dialog', { name: 'Kayıt başka bir oturumda değişti' }));
  // The first row is the heading.
  const rows = conflict.getAllByRole('row').slice(1);
  // Keeps the marked rows. The text of a row runs together as label, typed value and saved value,
  // so exactly one field may be marked as changed.
  expect(rows.flatMap((row) => (row.dataset.degisti ? [row.textContent] : []))).toEqual([
    'Banka unvanıOva BankasıOva Katılım',
  ]);
  // The short name is equal on both sides: it is listed for comparison but, by the check above,
  // not marked.
  expect(rows.map((row) => row.textContent)).toContain('Kısa adOvaOva');
});

test('a list narrowed to a closed bank begins no new record with it', async () => {
  const { owner, companyId } = await signedIn();
  const bank = await owner.call('banks.create', { name: 'Ova Bank', shortName: 'Ova' });
  const account = { companyId, bankId: bank.id, currency: 'TRY', accountType: 'vadesiz' } as const;
  await owner.call('bankAccounts.create', { ...account, label: 'Ana hesap' });
  open('/banka/bankalar');
  await user.click(await screen.findByRole('button', { name: /eylem/i }));
  await user.click(await screen.findByRole('menuitem', { name: 'Kapat' }));
  // The closing dialog must mention the account that is still open. The closing itself is done by
  // the owner below, not through this dialog.
  await screen.findByText(/1 şirketin bu bankadaki 1 açık hesabının bakiyesi/);
  // A second, open bank is needed so that the list of choices has something left to offer.
  await owner.call('banks.create', { name: 'Liman Bank', shortName: 'Liman' });
  await owner.call('banks.setStatus', { ...bank, status: 'kapali', reason: 'Şube kapandı' });
  // The address still narrows the list to the closed bank, which a new product would otherwise
  // start with.
  open(`/banka/urun-riskleri?banka=${bank.id}`);
  await press('Yeni ürün');
  await user.click(await field(/^Banka/));
  const offered = await screen.findAllByRole('option');
  expect(offered.map(({ textContent }) => textContent)).toEqual(['Liman']);
});

// Both costs have 100,00 agreed. The valid one was charged 150,00 and the archived one 900,00, so
// the archived one can be told apart in the list and in the totals.
test('a cost in the archive is listed, but counts in no total', async () => {
  const { owner, companyId } = await signedIn();
  const { id: bankId } = await owner.call('banks.create', { name: 'Ova Bank', shortName: 'Ova' });
  const cost = { companyId, bankId, costDate: '2026-01-05', agreedMinor: 100_00, currency: 'TRY' };
  await owner.call('bankCosts.create', { ...cost, chargedMinor: 150_00 });
  const wrong = await owner.call('bankCosts.create', { ...cost, chargedMinor: 900_00 });
  await owner.call('bankCosts.setStatus', { ...wrong, status: 'arsiv', reason: 'Yanlış girildi' });

  open('/banka/maliyetler');
  await user.click(await screen.findByLabelText('Arşivdekileri göster'));
  // The archived row is found by its difference, 900,00 - 100,00 = 800,00.
  await screen.findByText(/^800,00/);
  const totals = await screen.findByLabelText('Bankalara göre toplamlar');
  // The lookahead rejects a 900,00 anywhere after the valid 150,00 ₺, so the archived charge may
  // not show up as a further total.
  expect(totals.textContent).toMatch(/150,00 ₺(?!.*900,00)/);
});

test('no key and no way to another screen drops what is typed into a drawer unasked', async () => {
  await signedIn();
  open('/banka/bankalar');
  await press('Yeni banka');
  await fill(/^Banka unvanı/, 'Ova');
  await user.keyboard('{Control>}n{/Control}');
  // A function and not a promise, since the question is asked twice and each time has to be found
  // anew.
  const question = () => screen.findByRole('alertdialog', { name: 'Kaydedilmemiş değişiklikler var' });
  // As the application menu does; a browser tells the page.
  window.location.hash = '#/yonetim/yardim';
  window.dispatchEvent(new PopStateEvent('popstate', { state: null }));
  await user.click(within(await question()).getByRole('button', { name: 'Vazgeç' }));
  // Declining must keep both the typed text and the address; the changed hash has to be put back.
  expect(await field(/^Banka unvanı/)).toHaveProperty('value', 'Ova');
  expect(window.location.hash).toBe('#/banka/bankalar');

  // The second way out is the search. This time the changes are given up, so the drawer closes and
  // the new address stands.
  await user.keyboard('{Control>}k{/Control}');
  await user.type(await screen.findByRole('combobox', { name: /ara/i }), 'Denetim izi');
  await user.click(await screen.findByRole('option', { name: /^Denetim izi/i }));
  await user.click(within(await question()).getByRole('button', { name: 'Değişiklikleri bırak' }));
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  expect(window.location.hash).toMatch('denetim-izi');
});

test('a search leads to another company only once the form begun for this one is closed', async () => {
  const { owner } = await signedIn();
  // The cheque belongs to this second company, so opening it from the search means changing
  // company and not just screen.
  const { id: companyId } = await owner.call('companies.create', { code: 'DENIZ', name: 'Deniz Ticaret' });
  await owner.call('cheques.create', {
    companyId,
    direction: 'alinan',
    chequeNo: 'ZX778',
    counterparty: 'Ova Ltd',
    bankName: 'Ova Bank',
    amountMinor: 100_00,
    currency: 'TRY',
    dueDate: '2026-05-05',
  });
  open('/banka/surecler');
  await press('Yeni süreç');
  await fill(/^Konu/, 'Limit');
  // Runs the same search twice, with the answer to the question about unsaved changes as the one
  // difference.
  const find = async (answer: string) => {
    await user.keyboard('{Control>}k{/Control}');
    await user.type(await screen.findByRole('combobox', { name: 'Arama' }), 'ZX778');
    await user.click(await screen.findByRole('option', { name: /^ZX778/ }));
    await user.click(await screen.findByRole('button', { name: answer }));
  };
  await find('Vazgeç');
  await waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull());
  expect(await field(/^Konu/)).toHaveProperty('value', 'Limit');
  // After declining, focus must be back in the field, so that typing can go on where it stopped.
  expect(document.activeElement).toBe(await field(/^Konu/));
  expect(window.location.hash).toBe('#/banka/surecler');
  await find('Değişiklikleri bırak');
  // The company has to change along with the screen: the button names the cheque's owner before
  // the address is checked.
  await screen.findByRole('button', { name: 'Şirket: Deniz Ticaret' });
  await waitFor(() => expect(window.location.hash).toMatch('alinan-cekler'));
  expect(screen.queryByRole('dialog')).toBeNull();
});
