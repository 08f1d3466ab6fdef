/*
 * Saves an HTML report, checks the file itself and then the ways to send it on. The saved report's
 * id links the parts: it gives the draft message and finds the report's share button in the list.
 * At the end the sharing settings are opened and their cards, badge, tab and help buttons are
 * counted in one look.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { pressKey, waitForSelector } from '../actions/fields.ts';
import { savedFile, saveReport } from '../actions/report-window.ts';
import { capturePng, settle } from '../probes.ts';
import { newPeriod, ownCompany } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/**
 * The menu is compared with this list as a whole, so the order of the items and the ellipsis
 * character count too.
 */
const SHARE_MENU = [
  'E-postayla gönder…',
  'WhatsApp ile paylaş…',
  'Dosyayı panoya kopyala',
  'Özeti panoya kopyala',
];

/**
 * Builds the text of a script, not its result, so it can be run alone or set inside a larger
 * script. The selector lands between single quotes and must therefore contain none.
 */
const textsOf = (selector: string) =>
  `[...document.querySelectorAll('${selector}')].map((one) => one.textContent.trim())`;

/** A page that stands by itself: without a script and without a way to a server. */
const isSealed = (html: string) =>
  !/<script\b/i.test(html) && !/\b(?:src|href)\s*=\s*["']?\s*https?:/i.test(html);

/** A saved report can be sent on from where it is listed. */
export async function raporPaylasimi(scene: Scene): Promise<void> {
  const { window, dataDir } = scene.stage;
  const companyId = await ownCompany(scene, { name: 'Paylaşan Ticaret A.Ş.' });
  // Two periods and the company's own line make the three occurrences counted in the report below:
  // 1 + 2 = 3.
  for (const year of [2024, 2025]) await newPeriod(scene, companyId, year);
  const report = await saveReport(
    scene,
    { code: 'sirketler-ve-donemler', format: 'html', params: {} },
    'HTML rapor kaydedilmedi.',
  );
  const html = readFileSync(savedFile(scene, report.fileName), 'utf8');
  scene.check('htmlFormat', report.format, 'html');
  // The size is in bytes, not characters: a letter such as ş takes two bytes in UTF-8, so
  // html.length would come out too small.
  scene.check('htmlBytes', report.sizeBytes, Buffer.byteLength(html));
  scene.check('htmlHeader', html.startsWith('<!doctype html>'));
  scene.check('htmlNoScript', isSealed(html));
  scene.check('htmlTitle', html.includes('Şirketler ve dönemler'));
  // Once among the companies, once with each of its periods.
  scene.check('şirketin satırları', html.split('>Paylaşan Ticaret A.Ş.<').length - 1, 3);
  const { subject } = await scene.call('paylasim.taslak', { reportId: report.id });
  scene.check('draftSubject', subject.includes('Şirketler ve dönemler'));

  const user = new User(window);
  await user.opens('/rapor/merkez');
  await settle(window);
  const button = `[data-share-menu="${report.id}"]`;
  // The script below skips a missing button silently, so the button must be in the page before it
  // runs.
  await waitForSelector(window, button);
  // Sends a pointerdown of the main button instead of a click. It bubbles, so a handler placed
  // higher in the page receives it as well.
  await window.run(`(() => {
    const button = document.querySelector('${button}');
    button?.scrollIntoView({ block: 'center' });
    button?.dispatchEvent(new PointerEvent('pointerdown', { button: 0, bubbles: true, cancelable: true }));
  })()`);
  scene.check('menuOpened', await waitForSelector(window, '[role="menuitem"]'));
  scene.check('menuItems', await window.run(textsOf('[role="menuitem"]')), SHARE_MENU);
  await capturePng(window, join(dataDir, 'smoke-paylas-menusu.png'));
  // Closes the menu before the next route is opened.
  await pressKey(window, 'Escape');

  await user.opens('/yonetim/ayarlar?sekme=paylasim');
  await settle(window);
  // Collects everything in one run. A missing element gives a lower count, false or null instead
  // of an error, so the check names what differs. Where several tab lists are on the page, the
  // last active tab is the one taken.
  const settings = await window.run(`({
    cards: ['paylasim-eposta', 'paylasim-whatsapp', 'paylasim-gecmis']
      .filter((id) => document.getElementById(id)).length,
    badge: document.getElementById('paylasim-eposta')?.textContent.includes('Ayarlı değil') ?? false,
    activeTab: ${textsOf('[role="tab"][data-state="active"]')}.at(-1) ?? null,
    helpButtons: document.querySelectorAll('section [data-help-topic]').length,
  })`);
  scene.check('settings', settings, {
    cards: 3,
    badge: true,
    activeTab: 'Paylaşım',
    helpButtons: 3,
  });
  await capturePng(window, join(dataDir, 'smoke-ayarlar-paylasim.png'));
}
