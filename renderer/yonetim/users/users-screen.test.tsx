/*
 * Drives the whole app in a test DOM against a real test core, so a click travels through the
 * page, the connected bridge and the core's router into its database. usersScreen prepares the
 * data, signs 'ada' in and opens the user page; the tests then work through roles, labels and
 * visible texts. They cover adding, rights and closing, the limits on one's own row, a failed read
 * of recovery addresses and a conflict between two editors.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { systemContext } from '#main/db/history/save.ts';
import { createRememberToken } from '#main/db/stores/users/sign-in.ts';
import { TEST_TIME, type TestCore, testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

const user = userEvent.setup();
/**
 * The find queries wait for the element, so a press may follow directly on a step that still loads
 * or opens something.
 */
const press = async (name: string | RegExp) => user.click(await screen.findByRole('button', { name }));
/**
 * user.type clicks the field and adds to what it holds; it doesn't replace it. Keys in braces such
 * as {Tab} are pressed, and what follows them goes to the element then in focus.
 */
const type = async (label: RegExp, text: string) => user.type(await screen.findByLabelText(label), text);

/**
 * The order matters: prepare fills the core before anything is drawn, so its users are in the
 * first list; the sign-in, the bridge and the address must all be in place before render, because
 * the app starts calling and routing at once.
 */
async function usersScreen(prepare: (core: TestCore) => void = () => {}) {
  const core = await testCore();
  prepare(core);
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const { id } = await core.request('companies.create', { code: 'A', name: 'A Ltd.' });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/yonetim/kullanicilar';
  render(<App />);
  /** Opens the menu of a user's row. */
  const menuOf = async (name: string) => {
    // Every row has a button of the same name, so the search is narrowed to the row. The menu is
    // then looked for on the whole page, not inside the row.
    const row = await screen.findByRole('row', { name: new RegExp(name) });
    await user.click(within(row).getByRole('button', { name: 'Satır eylemleri' }));
    return within(await screen.findByRole('menu'));
  };
  return { core, companyId: id, menuOf };
}

/**
 * Menu items are marked by the ARIA attribute and have no disabled property to read.
 */
const isDisabled = (item: HTMLElement) => item.getAttribute('aria-disabled') === 'true';

test('a user is added with his companies, given rights and closed, all by the keyboard', async () => {
  const { core, companyId, menuOf } = await usersScreen();
  (await screen.findByRole('button', { name: 'Kullanıcı ekle' })).focus();
  await user.keyboard('{Enter}');
  // Relies on the order of the inputs: Tab leads from the name to the username. 'ada' is typed
  // there although it is taken, so that the first submit is refused.
  await type(/^Ad soyad/, 'Can Demir{Tab}ada{Tab}');
  await user.click(await screen.findByRole('checkbox', { name: 'A · A Ltd.' }));
  await type(/^Geçici parola \*/, 'gecici parola');
  // Enter in the last input submits the form without the button.
  await type(/^Geçici parola tekrarı/, 'gecici parola{Enter}');
  await screen.findByText('Bu kullanıcı adı kullanılıyor.');
  // The refused value is still in the field, so adding '.can' makes 'ada.can', the username
  // expected at the end.
  await type(/^Kullanıcı adı/, '.can{Enter}');
  await screen.findByText(/^Kullanıcı eklendi\./);

  const menu = await menuOf('Can Demir');
  // The new user has never signed in and has no remembered device, so there is nothing to end.
  expect(isDisabled(menu.getByRole('menuitem', { name: /^Oturumları sonlandır/ }))).toBe(true);
  // The first arrow reaches 'Düzenle', the second 'Yetkiler ve modüller'; reordering the row
  // actions breaks this step.
  await user.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await user.click(await screen.findByRole('checkbox', { name: /^Müşteri dosyalarını da görsün/ }));
  (await screen.findByRole('checkbox', { name: 'Dışa aktarma' })).focus();
  // The blank ticks the focused box, which accounts for 'export' in the permissions expected
  // below.
  await user.keyboard(' {Enter}');
  await press('Kaydet');
  await screen.findByText('Yetkiler ve modüller güncellendi.');

  (await menuOf('Can Demir')).getByRole('menuitem', { name: 'Kullanıcıyı kapat' }).click();
  await type(/^Gerekçe/, 'İşten ayrıldı');
  await press('Kullanıcıyı kapat');
  await screen.findByText('Kullanıcı durumu güncellendi.');
  // Only 'musteri' is expected among the overrides: the other modules were left at the role's
  // default and are not sent.
  expect(await core.request('users.list', {})).toMatchObject([
    { username: 'ada' },
    {
      username: 'ada.can',
      status: 'kapali',
      companyIds: [companyId],
      permissions: ['read', 'create', 'edit', 'import', 'export'],
      moduleOverrides: [{ moduleId: 'musteri', enabled: true }],
    },
  ]);
});

test('nobody closes himself; ending the sessions of another tells what ended', async () => {
  // Gives 'can' a remembered device but no open session, so the action is available and its
  // message has to tell the two apart.
  const { menuOf } = await usersScreen((core) => {
    const { id: userId } = addUser(core, 'can', { role: 'finans' });
    const repo = systemContext(core.database.db, TEST_TIME);
    createRememberToken(repo, { userId, tokenHash: 'x', deviceLabel: 'PC', expiresAt: '2099-01-01' });
  });
  const own = await menuOf('ADA');
  // These three are barred by the row being one's own, not by a missing right, which the open
  // 'Düzenle' below confirms.
  for (const name of [/^Oturumları sonlandır/, /^Kullanıcıyı kapat/, /^Parola sıfırla/])
    expect(isDisabled(own.getByRole('menuitem', { name }))).toBe(true);
  expect(isDisabled(own.getByRole('menuitem', { name: 'Düzenle' }))).toBe(false);
  // Closes the first menu, so that the next lookup finds just one.
  await user.keyboard('{Escape}');

  (await menuOf('CAN')).getByRole('menuitem', { name: 'Oturumları sonlandır' }).click();
  await type(/^Gerekçe/, 'Bilgisayarı çalındı');
  await press('Oturumları sonlandır');
  await screen.findByText('Kullanıcının açık oturumu yoktu. 1 hatırlanan cihaz kaydı iptal edildi.');
});

test('a recovery address that could not be read is not emptied', async () => {
  const { core, menuOf } = await usersScreen((made) => {
    addUser(made, 'can', { recoveryEmail: 'can@ornek.com' });
  });
  // Connects the bridge a second time, now that the page is drawn. The recovery list is asked for
  // under a name the core doesn't know and fails, while the other calls still get through.
  connectPage((name, payload, context) =>
    core.router.dispatch(name === 'users.recoveryList' ? 'yok' : name, payload, context),
  );
  (await menuOf('CAN')).getByRole('menuitem', { name: 'Parola kurtarma' }).click();
  expect(await screen.findByRole('button', { name: /^Kaydet/ })).toHaveProperty('disabled', true);
});

test('who saves a user after a colleague is shown the companies that he was given meanwhile', async () => {
  const { core, companyId, menuOf } = await usersScreen((core) => addUser(core, 'can', { role: 'finans' }));
  (await menuOf('CAN')).getByRole('menuitem', { name: 'Düzenle' }).click();
  await type(/^Telefon/, '0532 123 45 67');
  // From here the colleague acts: the form is already open with the old version while the record
  // changes underneath it.
  const can = (await core.request('users.list', {})).find(({ username }) => username === 'can');
  // The condition narrows the type. Were the user not found, no conflict would arise and the wait
  // for the dialog would fail the test.
  if (can) await core.request('users.update', { ...can, companyIds: [companyId] });
  await press('Kaydet');
  const dialog = await screen.findByRole('dialog', { name: 'Kayıt başka bir oturumda değişti' });
  // The row's cells read as one text: the label, a dash for the form's empty list, and the company
  // given meanwhile.
  expect(within(dialog).getByRole('row', { name: /^Şirketler/ }).textContent).toBe('Şirketler—A Ltd.');
});
