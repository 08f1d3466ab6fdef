/*
 * Runs the whole App in a test page against a seeded core: `open` connects the page's bridge to
 * the core's router, sets the hash address and renders. The helpers then act as a user would,
 * finding controls by role and visible name and waiting for what loads late. Steps inside a test
 * build on one another, so their order matters. Two of the tests also read the stored records
 * through `owner`, which shows what was kept and not just what the screen says.
 */
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

const user = userEvent.setup();
const press = async (name: string, inside: Pick<typeof screen, 'findByRole'> = screen) =>
  user.click(await inside.findByRole('button', { name }));
const dialog = async () => within(await screen.findByRole('dialog'));
const choose = async (list: string, option: string | RegExp) => {
  await user.click(await screen.findByRole('combobox', { name: list }));
  await user.click(await screen.findByRole('option', { name: option }));
};
const type = async (name: RegExp, text: string) =>
  user.type(await screen.findByRole('textbox', { name }), text);
/**
 * Presses the button inside the dialog, since the page behind may have a 'Kaydet' of its own, and
 * waits for the text. That text may be a refusal as well as a success: after a refusal the form
 * stays open and the test types on in it. More than one match is accepted.
 */
const save = async (told: string | RegExp) => {
  await press('Kaydet', await dialog());
  await screen.findAllByText(told);
};
const tab = (name: string) => user.click(screen.getByRole('tab', { name }));
/**
 * The id comes from the part of the hash after '?', as in '#/path?isyeri=x', and is '' when the
 * address names no workplace.
 */
const chosenWorkplace = () => new URLSearchParams(window.location.hash.split('?')[1]).get('isyeri') ?? '';

/**
 * The bridge and the address must be in place before the render, because App starts loading from
 * both at once.
 */
async function open(path: string) {
  const { core, owner } = await testAnalyses({ seeded: true });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = path;
  render(<App />);
  return owner;
}

test('the result is saved, not what was typed after it, and reopens from the centre', async () => {
  await open('/uyum/bordro/brut-net');
  // The button stands below a form that may be longer than the window.
  await press('Hesapla');
  // With no wage entered yet, the press has to bring the focus to the wage field.
  expect(document.activeElement).toBe(screen.getByRole('textbox', { name: /Brüt ücret/ }));
  await press('Kitapçık örneği');
  await press('Hesapla');
  const result = within(screen.getByRole('region', { name: 'Sonuç' }));
  await result.findByText(/40\.207,53/);
  // The wage is emptied after the calculation and before the save. The record opened further down
  // must still show 50.000,00 and 40.207,53, which proves that the calculated input was stored.
  await user.clear(screen.getByRole('textbox', { name: /Brüt ücret/ }));
  result.getByText(/önceki girdilere aittir/);
  await press('Kaydet', result);
  (await dialog()).getByText(/^Form, hesaptan sonra değişti/);
  await press('Kaydet', await dialog());
  await result.findByRole('button', { name: 'Rapor al' });

  await user.click(screen.getByRole('link', { name: 'Bordro ve SGK Merkezi' }));
  await user.click(await screen.findByRole('row', { name: /Brütten nete.*40\.207,53/ }));
  // A browser tells the router of a new address by itself; the test's page doesn't.
  fireEvent.popState(window);
  await screen.findByDisplayValue('50.000,00');
  screen.getByText('Henüz hesap yapılmadı');
  // The next month goes on with the base that January left.
  await choose('Ay', 'Şubat');
  // The field fills without typing: 42.500,00 is 85% of January's 50.000,00.
  await screen.findByDisplayValue('42.500,00');
});

test('a workplace, its employee and an answer lead to a saved month that is compared with the declaration', async () => {
  const owner = await open('/uyum/bordro/sgk-uygunluk?ay=2026-03');

  await press('İşyeri ekle');
  await type(/İşyeri adı/, 'Merkez');
  await type(/Son altı ayın/, '12,505');
  await save(/en fazla iki ondalıkla/);
  // Typing goes on at the end of the refused '12,505', so two backspaces leave '12,5', which has
  // few enough decimals.
  await type(/Son altı ayın/, '{Backspace}{Backspace}');
  await save('İşyeri kaydedildi.');
  await press('Çalışan ekle');
  await save('Çalışan kodunu yazın.');
  await type(/Çalışan kodu/, 'P1');
  await save('Çalışan kaydedildi.');

  await tab('Aylık değerlendirme');
  await type(/Tam ay brüt/, '50.000');
  await tab('Şartlar ve süreler');
  // Both calls open the first condition in the list: one answer is for every period, the next for
  // March alone, and the row must then show March's. The `if` only narrows the type, as
  // findAllByRole fails when there is no button.
  const answer = async (period?: RegExp) => {
    const [first] = await screen.findAllByRole('button', { name: 'Değerlendir' });
    if (first) await user.click(first);
    await choose('Cevap', 'Sağlandı');
    if (period) await choose('Geçerlilik', period);
    await save(period ? /yalnız Mart 2026 dönemi için/ : /belirtilmedi · her dönem için/);
  };
  await answer();
  await answer(/Yalnız/);

  await tab('Aylık değerlendirme');
  await press('Ayı kaydet');
  await screen.findByText('Aylık değerlendirme kaydedildi: 1 yeni, 0 güncellenen kayıt.');
  await screen.findByRole('region', { name: 'Ayın sonucu' });
  await tab('Kullanım ve mutabakat');
  await user.click(await screen.findByRole('cell', { name: 'P1' }));
  await choose('Bildirgede kullanılan teşvik', /^06111/);
  await type(/Tahakkuktaki/, '1.000');
  await save('Kullanım bilgisi kaydedildi.');
  await screen.findAllByText(/1 çalışanda SGK tahakkuku ya da kullanılan teşvik hesapla uyuşmuyor/);

  const workplaceId = chosenWorkplace();
  // Amounts are stored in hundredths: '50.000' is fifty thousand, so 5_000_000, and '1.000'
  // becomes 100_000.
  expect((await owner.call('sgkTesvik.kullanim', { workplaceId })).items).toMatchObject([
    { period: '2026-03', fullMonthWageMinor: 5_000_000, accruedSupportMinor: 100_000 },
  ]);
});

test('a staff file comes in without its rows that can’t be an employee, and an employee gets his months', async () => {
  const owner = await open('/uyum/bordro/sgk-uygunluk');
  await press('İşyeri ekle');
  await type(/İşyeri adı/, 'Merkez');
  await save('İşyeri kaydedildi.');
  await press('Dosyadan aktar');
  // P1 and P2 carry filler exit dates that must become null. The third row has no code, and P3
  // leaves before it enters, so neither may be stored.
  const csv = [
    'Sicil no;Ad soyad;İşe giriş;İşten çıkış;Engelli',
    'P1;Ayşe;05.01.2026;01.01.1900;HAYIR',
    'P2;;;31.12.9999;',
    ';Kodsuz;06.01.2026;;evet',
    'P3;Yeniden giren;05.01.2026;31.12.2024;',
  ].join('\n');
  await user.upload(await screen.findByLabelText('CSV dosyası'), new File([csv], 'personel.csv'));
  // A click on a disabled button does nothing, so every step waits until the button is enabled.
  for (let step = 0; step < 6; step++) {
    await waitFor(() =>
      expect(screen.getByRole('button', { name: 'İleri' })).toHaveProperty('disabled', false),
    );
    await press('İleri');
  }
  await press('Uygula');
  await screen.findByRole('cell', { name: 'Ayşe' });
  const workplaceId = chosenWorkplace();
  // toMatchObject also compares the length of the array, so two entries here mean that the other
  // two rows stayed out.
  expect(await owner.call('sgkTesvik.calisanlar', { workplaceId })).toMatchObject([
    { code: 'P1', hireDate: '2026-01-05', exitDate: null, disabled: false },
    { code: 'P2', displayName: null, exitDate: null, disabled: null },
  ]);

  await tab('Şartlar ve süreler');
  // One chosen incentive leaves a single 'Süre gir' button, which `press` needs because it fails
  // on several matches.
  await choose('Teşvik', /^Genç/);
  await screen.findByText('01.03.2011 ve sonrası, 31.12.2026 tarihine kadar');
  await choose('Kimin şartları', 'P1 · Ayşe');
  await press('Süre gir');
  await type(/Hak edilen toplam/, '2,5');
  await save('Hak edilen ay sayısını tam sayı olarak yazın.');
  // '2,5' loses two characters and gains a 4, which makes 24.
  await type(/Hak edilen toplam/, '{Backspace}{Backspace}4');
  await type(/Dayanak belge/, 'Hizmet dökümü');
  fireEvent.change(screen.getByLabelText(/Belge tarihi/), { target: { value: '2026-01-10' } });
  await save('Hak edilen 24 ay, programdan önce kullanılan 0 ay · dayanak: Hizmet dökümü (10.01.2026)');
});
