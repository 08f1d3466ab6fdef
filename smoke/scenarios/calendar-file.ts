import { aktar, denetle } from '../actions/calendar-export.ts';
import { settle } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/** The due dates of one month reach the user's calendar program. */
export async function takvimDosyasi(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  await new User(window).opens('/uyum/vergi-takvimi?yil=%222025%22&ay=%226%22&gecmis=true');
  await settle(window);
  const { sonucGeldi, metin, dosya } = await aktar(scene, 'vergi-takvimi');
  scene.check('sonuç göründü', sonucGeldi);
  scene.check('dosya adı', dosya, 'vergi-takvimi-2025-06.ics');
  // Two dates of 31 May and KDV's 28 June fall on a Saturday and move to Monday.
  const days = [...metin.matchAll(/DTSTART;VALUE=DATE:(\d+)/g)].map(([, day]) => day);
  scene.check('son günler', days, [
    '20250602',
    '20250602',
    '20250625',
    '20250626',
    '20250626',
    '20250630',
    '20250630',
  ]);
  const { uidler: _, ...file } = denetle(metin);
  scene.check('dosya kurallara uyar', file, {
    etkinlik: 7,
    alarm: 7,
    dengeli: true,
    crlf: true,
    satirSiniri: true,
    uidBenzersiz: true,
    damgaVeTarih: true,
  });
}
