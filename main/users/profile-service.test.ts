/*
 * Tests the profile requests through a whole test core: editing one's own data, and choosing,
 * reading and removing the picture. No real image is decoded; a fake `ShellImage` writes each crop
 * and resize into the text it returns as its PNG, so a test can read back what was done.
 * `signedIn` gives every test its own core with a signed-in user, and `choose` drives the file
 * dialog and the decoder.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { ShellImage } from '#shell/types.ts';
import { testCore, testFolder } from '../testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '../testing/test-users.ts';
import { AVATAR_MAX_PNG_BYTES } from './avatar.ts';

/** A picture whose PNG tells what was done to it; `weight` is its bytes for each pixel. */
const picture = (width: number, height: number, weight = 0, steps = `${width}x${height}`): ShellImage => ({
  width,
  height,
  crop: (area) => picture(area.width, area.height, weight, `${steps} ${area.x},${area.y}+${area.width}`),
  resize: (size) => picture(size.width, size.height, weight, `${steps} ${size.width}`),
  // `padEnd` doesn't shorten, so weight 0 leaves just the steps; a larger weight makes the length
  // follow the pixel count, as the size limit needs.
  toPng: async () => Buffer.from(steps.padEnd(width * height * weight)),
  toJpeg: async () => Buffer.from(steps),
});

async function signedIn() {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const folder = testFolder();
  /** Chooses a file of that name and size, which the desktop decodes as the image. */
  const choose = (name: string, bytes: number, image: ShellImage | null) => {
    // The file's zero bytes don't matter, since the decoder is replaced; its name and length are
    // what the checks see. The pick must be queued before the request that opens the dialog.
    const path = join(folder, name);
    writeFileSync(path, Buffer.alloc(bytes));
    core.shell.picks.push([path]);
    core.shell.decodeImage = async () => image;
    return core.request('users.chooseAvatar', {});
  };
  return { core, choose };
}

test('the profile keeps the telephone in one form and the session shows the new name', async () => {
  const { core } = await signedIn();
  const profile = { displayName: 'Ada Yılmaz', title: '', email: null, phone: '0532 123 45 67' };
  expect(await core.request('users.updateProfil', { ...profile, birthDate: '1985-04-23' })).toMatchObject({
    title: null,
    phone: '+90 532 123 45 67',
    birthDate: '1985-04-23',
  });
  expect(core.sessions.current()).toMatchObject({ displayName: 'Ada Yılmaz' });
  // A birth date after the core's today is refused, and the error points at that field.
  await expect(
    core.request('users.updateProfil', { ...profile, birthDate: '2026-01-16' }),
  ).rejects.toMatchObject({ details: { issues: [{ path: 'birthDate' }] } });
});

test('a chosen picture is stored as the middle square, small enough, until it is removed', async () => {
  const { core, choose } = await signedIn();
  const text = (dataUrl: string | null = '') =>
    Buffer.from(dataUrl?.split(',')[1] ?? '', 'base64')
      .toString()
      .trim();
  const stored = await choose('resim.PNG', 10, picture(640, 400));
  expect(stored).toMatchObject({ size: 256 });
  // The crop starts at 120,0 with side 400, and the first size, 256, was already small enough.
  expect(text(stored?.dataUrl)).toBe('640x400 120,0+400 256');
  expect(await core.request('users.avatar', {})).toEqual({ dataUrl: stored?.dataUrl });
  expect(await core.request('users.profil', {})).toMatchObject({
    avatarUpdatedAt: core.yonetim.clock().toISOString(),
  });

  // 204800 / 40000 gives 5.12 bytes a pixel: 335545 bytes at 256 pixels is too much, 131072 at 160
  // fits, so the fallback size is used.
  const heavy = AVATAR_MAX_PNG_BYTES / 200 ** 2;
  expect(await choose('agir.jpg', 10, picture(400, 400, heavy))).toMatchObject({ size: 160 });
  await core.request('users.removeAvatar', {});
  expect(await core.request('users.avatar', {})).toEqual({ dataUrl: null });
  expect(await core.request('users.profil', {})).toMatchObject({ avatarUpdatedAt: null });
});

// The first three are refused before decoding, so their image is not used. The large file is one
// byte over the limit, and the last picture still has 160 * 160 * 20 = 512000 bytes at the smaller
// size.
test.each([
  ['resim.gif', 10, null, 'biçiminde olmalıdır'],
  ['bos.png', 0, null, 'dosya boş'],
  ['buyuk.png', 10 * 1024 * 1024 + 1, null, 'en çok 10,0 MB'],
  ['bozuk.png', 10, null, 'okunamadı.'],
  ['bozuk.webp', 10, null, 'WEBP çözücüsü yoksa'],
  ['ayrintili.png', 10, picture(400, 400, 20), 'Daha sade bir resim seçin.'],
])('the picture %s is refused', async (name, bytes, image, reason) => {
  const { choose } = await signedIn();
  await expect(choose(name, bytes, image)).rejects.toMatchObject({
    message: expect.stringContaining(reason),
  });
});
