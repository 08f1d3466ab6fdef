/*
 * Checks that the help booklet opens at the right place from four screens and that its search
 * narrows what is shown. The expected sections come from the index built with the booklet, which
 * is read once and handed on route by route. The window shows the application while the booklet is
 * read through inBooklet, so each check compares the two sides. The search runs last because it
 * needs the booklet that the last topic check has left open.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { HELP_INDEX_FILE, resolveHelpDir } from '#main/yonetim/help/booklet-folder.ts';
import type { ShellPage } from '#shell/types.ts';
import { typeInto } from '../actions/fields.ts';
import { activeSection, inBooklet } from '../actions/help-frame.ts';
import { settle, waitUntil } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/** Screens of four menu groups. */
const HELP_ROUTES = ['/veri/saglik', '/analiz/oranlar', '/uyum/risk-masasi', '/yonetim/kullanicilar'];
const STATUS = '[data-testid="yardim-durum"]';

/** The booklet's section for each screen. */
function readRouteMap(): Readonly<Record<string, string>> {
  const folder = resolveHelpDir();
  if (!folder)
    throw new Error(
      'Kitapçık çıktısı (resources/help/search-index.json) bulunamadı; önce "npm run build" ile kitapçığı üretin.',
    );
  // Only the map from routes to sections is taken from the index. A route that it lacks comes out
  // as undefined.
  return JSON.parse(readFileSync(join(folder, HELP_INDEX_FILE), 'utf8')).map.routes;
}

/**
 * Reads whatever screen is open, so checkTopic calls it twice: before the press for the screen's
 * own name, and afterwards for the heading of the help page.
 */
const headingOf = (page: ShellPage) =>
  page.run<string | null>(`document.querySelector('h1')?.textContent.trim() ?? null`);

/** The "?" of a screen opens the booklet at the section that bears the screen's name. */
async function checkTopic(scene: Scene, route: string, section: string | undefined): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  await user.opens(route);
  await settle(window);
  // The heading and the topic must be read before the button is pressed, because the press leads
  // away from this screen.
  const heading = await headingOf(window);
  const topic = await window.run(`document.querySelector('button[data-help-topic]')?.dataset.helpTopic`);
  await user.presses('Bu ekranın yardımını aç');
  const active = await activeSection(window, section);
  // Only the first child node of the heading is read, so elements that follow the text inside it
  // don't disturb the comparison with the screen's heading.
  const title = await inBooklet(
    window,
    `document.getElementById(document.body.dataset.activeSection)?.querySelector('h1, h2, h3')?.firstChild?.textContent.trim()`,
  );
  // Decoding makes the comparison independent of whether the slashes of the route stand in the
  // address as %2F.
  const hash = await window.run<string>('decodeURIComponent(location.hash)');
  scene.check(
    route,
    { topic, active, title, hash, helpHeading: await headingOf(window) },
    {
      topic: route,
      active: section,
      title: heading,
      hash: `#/yonetim/yardim?konu=${route}`,
      helpHeading: 'Yardım',
    },
  );
}

/** The search above the booklet shows the sections that hold the word, and no other. */
async function smokeHelpSearch(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  scene.check('arama kutusu', await typeInto(window, 'search input', 'taksit'));
  await waitUntil(window, `document.querySelector('${STATUS}')?.innerText !== ''`);
  const status = await window.run<string>(`document.querySelector('${STATUS}').innerText.trim()`);
  const seen = await inBooklet<{ hits: string; loan: boolean; users: boolean }>(
    window,
    `(() => {
      const shown = (id) => document.getElementById(id).checkVisibility();
      const hits = document.getElementById('hits').textContent.trim();
      return { hits, loan: shown('karar-hesap-taksit'), users: shown('yonetim-kullanicilar') };
    })()`,
  );
  // The number isn't fixed here, so the booklet may grow. If the status says "3 bölüm bulundu.",
  // the booklet must say "3 bölüm gösteriliyor"; a status of another form leaves undefined in the
  // expected text and the check fails.
  const found = /^(\d+) bölüm bulundu\.$/.exec(status)?.[1];
  scene.check('arama', seen, { hits: `${found} bölüm gösteriliyor`, loan: true, users: false });
}

export async function smokeHelp(scene: Scene): Promise<void> {
  const sections = readRouteMap();
  for (const route of HELP_ROUTES) await checkTopic(scene, route, sections[route]);
  await smokeHelpSearch(scene);
}
