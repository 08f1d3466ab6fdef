/*
 * Follows the user's profile from the menu to the saved form: the picture is uploaded as PNG and
 * as JPEG, the personal data is typed in, and both are then looked for again. Uploads are judged
 * by what is stored as well as by what the page shows. The first look at the menu has to come
 * before any upload, because it expects the avatar with letters. The closing part measures the
 * page in each view and needs the picture and the form to be in place.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { getAvatarPng } from '#main/db/stores/users/users.ts';
import { AVATAR_MAX_PNG_BYTES } from '#main/users/avatar.ts';
import { closeDialog } from '../actions/dialogs.ts';
import { clickSelector, typeAndSubmit, typeInto, waitForSelector } from '../actions/fields.ts';
import { toJpeg } from '../actions/picture.ts';
import { chooseFirstMenuItem, openUserMenu } from '../actions/user-menu.ts';
import { inEachView } from '../actions/views.ts';
import { encodePng, samplePortraitBitmap } from '../fixtures/portrait.ts';
import { capturePng, probeScreen, settle } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';
import { setNextPickedFile } from '../walk/stage.ts';

const PROFILE_ROUTE = '/yonetim/ayarlar?sekme=hesabim';
const CARD = '[data-profil="kimlik"]';
/**
 * Leaving out the disabled state lets one selector serve both for clicking and for waiting until
 * the button is usable again.
 */
const FREE_PICK_BUTTON = '[data-profil="resim-sec"]:not(:disabled)';
const WITH_PICTURE = `${CARD} [data-avatar="resim"]`;

/** Chooses a picture file as the user's own and gives the pictures' sizes: as the browser reads them, in bytes as stored. */
async function pickAvatar(scene: Scene, fileName: string, bytes: Uint8Array) {
  const { window, core, dataDir } = scene.stage;
  const path = join(dataDir, fileName);
  writeFileSync(path, bytes);
  const changedAt = async () => (await scene.call('users.profil', {})).avatarUpdatedAt;
  const before = await changedAt();
  // The answer for the file picker has to be in place before the click that asks for it.
  setNextPickedFile(core, path);
  await clickSelector(window, FREE_PICK_BUTTON);
  // During the second upload a picture is already on the card, so this wait is met at once and
  // proves nothing new; the wait for the enabled button and the changed timestamp have to tell the
  // uploads apart.
  await waitForSelector(window, WITH_PICTURE);
  await waitForSelector(window, FREE_PICK_BUTTON);
  // The stored bytes are read directly from the database, since the size limit concerns them and
  // not the uploaded file. With no session or no picture the array is empty and "fits" becomes
  // false.
  const png = getAvatarPng(core.database.db, core.sessions.current()?.id ?? '') ?? new Uint8Array();
  const image = await core.yonetim.platform.decodeImage(png);
  return {
    changed: (await changedAt()) !== before,
    size: [image?.width, image?.height],
    fits: png.length > 0 && png.length <= AVATAR_MAX_PNG_BYTES,
  };
}

/**
 * Both formats must end in the same result, a 256 by 256 picture within the byte limit.
 */
const PICKED = { changed: true, size: [256, 256], fits: true };

/** The owner finds his profile, gives it a picture and his data, and sees both again. */
export async function smokeProfil(scene: Scene): Promise<void> {
  const { window, dataDir } = scene.stage;
  const user = new User(window);
  await user.opens('/');
  await settle(window);
  const before = await openUserMenu(window);
  scene.check('menuFirstItem', before.firstItem, 'Profilim');
  scene.check('initialsBefore', before.triggerAvatar, 'harf');
  await chooseFirstMenuItem(window);
  const opened = await waitForSelector(window, CARD);
  scene.check('opened', opened);
  // The profile itself is looked at, wherever the menu led.
  if (!opened) {
    await closeDialog(window);
    await user.opens(PROFILE_ROUTE);
    await settle(window);
  }

  const portrait = encodePng(samplePortraitBitmap());
  scene.check('pngUploaded', await pickAvatar(scene, 'smoke-profil-ornek.png', portrait), PICKED);
  scene.atEnd(() => scene.call('users.removeAvatar', {}));
  // The JPEG is made from the same portrait, so the two uploads differ in format and not in
  // subject.
  const { jpeg } = await toJpeg(window, portrait);
  scene.check('jpgUploaded', await pickAvatar(scene, 'smoke-profil-ornek.jpg', jpeg), PICKED);

  await typeInto(window, '#profil-unvan', 'Finans Müdürü');
  await typeInto(window, '#profil-telefon', '0532 123 45 67');
  await typeAndSubmit(window, '#profil-dogum', '1985-04-23');
  await scene.shows('formSubmitted', user.sees('Profiliniz kaydedildi.'));
  // Reading the profile back shows the phone number in its stored form: "0532 123 45 67" loses the
  // leading zero and becomes "+90 532 123 45 67".
  const { title, phone, birthDate } = await scene.call('users.profil', {});
  scene.check(
    'kaydedilen profil',
    { title, phone, birthDate },
    { title: 'Finans Müdürü', phone: '+90 532 123 45 67', birthDate: '1985-04-23' },
  );

  // The menu is opened afresh, and the trigger that showed letters at the start must now show the
  // picture.
  const { triggerAvatar, labelAvatar } = await openUserMenu(window);
  scene.check('menuAvatar', { triggerAvatar, labelAvatar }, { triggerAvatar: 'resim', labelAvatar: 'resim' });
  await capturePng(window, join(dataDir, 'smoke-profil-menu.png'));
  await closeDialog(window);
  await inEachView(window, async (view) => {
    const { heading, overflowX, textOverflow, badText } = await probeScreen(window);
    // The selector is filled in before the script is sent. A missing avatar or form gives false in
    // the result, so the comparison names the part that failed.
    const parts = await window.run(`(() => {
      const avatar = document.querySelector('${WITH_PICTURE}');
      const text = document.getElementById('icerik').innerText;
      return {
        ring: avatar !== null && getComputedStyle(avatar).boxShadow !== 'none',
        form: document.getElementById('profil-adsoyad') !== null,
        shortcuts: ['Güvenlik kısayolları', 'Oturumlarımı kapat'].every((one) => text.includes(one)),
      };
    })()`);
    scene.check(
      `profil (${view})`,
      { heading, overflowX, textOverflow, badText, parts },
      {
        heading: 'Ayarlar ve Hesabım',
        overflowX: false,
        textOverflow: [],
        badText: [],
        parts: { ring: true, form: true, shortcuts: true },
      },
    );
    await capturePng(window, join(dataDir, `smoke-profil-${view}.png`));
  });
}
