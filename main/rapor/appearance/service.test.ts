/*
 * Runs the template, brand and report settings requests through a whole test core, as a signed-in
 * owner would send them. File dialogs are answered from a queue that a test fills beforehand, and
 * the core's shell records what was asked and opened, so the tests can look at suggested paths and
 * written files.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { DEFAULT_TEMPLATE_LAYOUT } from '#shared/rapor/appearance.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';

const REPORT = 'sirketler-ve-donemler';
const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

test('a report has one default template, and an archived one never is it', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  // The extra record is spread last, so passing an id and a version turns the same call into an
  // update.
  const save = (name: string, reportCode: string, record = {}) =>
    owner.call('rapor.templateSave', {
      name,
      reportCode,
      isDefault: true,
      layout: { ...DEFAULT_TEMPLATE_LAYOUT, headerText: name },
      ...record,
    });
  const defaults = async () =>
    (await owner.call('rapor.templateList', {})).filter(({ isDefault }) => isDefault).map(({ name }) => name);
  await save('Eski', REPORT);
  const { id } = await save('Yeni', REPORT);
  await save('Genel', '*');
  // Saving "Yeni" took the default from "Eski", which has the same report code. "Genel" has
  // another code and doesn't compete with it.
  expect(await defaults()).toEqual(['Genel', 'Yeni']);
  await expect(save('Yok', 'yok')).rejects.toMatchObject({ details: { issues: [{ path: 'reportCode' }] } });

  const reason = 'Artık kullanılmıyor';
  await owner.call('rapor.templateStatus', { id, version: 1, status: 'arsiv', reason });
  // The status change raised the version to 2. This refused save leaves it there, so the next call
  // sends 2 again.
  await expect(save('Yeni', REPORT, { id, version: 2 })).rejects.toThrow('Arşivdeki şablon');
  await owner.call('rapor.templateStatus', { id, version: 2, status: 'aktif', reason });
  // Making a template active again doesn't give it back its place as default.
  expect(await defaults()).toEqual(['Genel']);
});

test('brand, logo and defaults reach the window and the sample report', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const folder = testFolder();
  const upload = (bytes: Buffer) => {
    writeFileSync(join(folder, 'logo.png'), bytes);
    // Has to be queued before the call, which takes it as the answer to its file dialog.
    core.shell.picks.push([join(folder, 'logo.png')]);
    return owner.call('settings.uploadLogo', {});
  };
  await expect(upload(Buffer.from(PIXEL, 'base64').subarray(0, 50))).rejects.toThrow(
    'resim olarak okunamadı',
  );
  await upload(Buffer.from(PIXEL, 'base64'));
  const brand = { name: 'Ada YMM', color: '#AA3300', footer: 'Gizlidir' };
  await owner.call('settings.updateBrand', brand);
  expect(await owner.call('settings.get', {})).toMatchObject({ brand });
  // The brand was changed after the upload without naming the logo, so this also shows that a
  // partial change keeps it.
  expect(await owner.call('settings.getLogo', {})).toEqual({ dataUrl: `data:image/png;base64,${PIXEL}` });
  const settings = await owner.call('rapor.settingsGet', {});
  await owner.call('rapor.settingsSave', { ...settings, defaultFolder: folder, fileNamePattern: 'ad_tarih' });

  core.shell.picks.push([join(folder, 'ornek.html')]);
  await owner.call('rapor.generateSample', { format: 'html' });
  // This is the path the dialog suggested, made from the folder and pattern saved above; the file
  // itself goes to the picked path.
  expect(core.shell.asked.files.at(-1)?.defaultPath).toBe(join(folder, 'Örnek rapor_2026-01-15.html'));
  const page = readFileSync(join(folder, 'ornek.html'), 'utf8');
  for (const text of [...Object.values(brand), 'Var (PNG)']) expect(page).toContain(text);

  await owner.call('settings.removeLogo', {});
  expect(await owner.call('settings.getLogo', {})).toEqual({ dataUrl: null });
  await owner.call('rapor.templatePreview', { layout: DEFAULT_TEMPLATE_LAYOUT });
  // Latin-1 maps each byte to one character, so a binary file can be matched as text.
  expect(readFileSync(core.shell.asked.opened.at(-1) ?? '', 'latin1')).toMatch(/^%PDF/);
});
