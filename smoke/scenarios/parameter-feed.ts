/*
 * Takes the legal-parameter dialog from "no package" to a finished import, with a fixture feed in
 * place of the real one. The fake network answers from a map keyed by full address and gives 404
 * for the rest, and it is handed the fixture's public key along with the files. Each stage is
 * waited for before the dialog is measured, so the measurement meets the new content. A final call
 * reads the stored versions back, apart from what the dialog claims.
 */
import { PARAMETER_FEED_URL } from '#main/parametre/feed/download.ts';
import { buildFeed } from '../fixtures/parameter-feed.ts';
import { probeBox } from '../probes.ts';
import { fakeNetwork } from '../scene/network.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

const DIALOG = '[role="dialog"]';

/** Badges and cells of the dialog whose text is cut off. Runs in the page: it crosses to it as text. */
function readCutTexts(): string[] {
  // Because the function crosses as source text, it can use only page globals and its own locals.
  // DIALOG does not exist in the page, so the selector is written out again.
  const boxes = document.querySelectorAll<HTMLElement>(
    ':is([role="dialog"]) :is([role="status"], td, th):not(.sr-only)',
  );
  // One pixel of difference is tolerated for rounding: with a clientWidth of 100, a scrollWidth of
  // 101 passes and 102 is reported. Boxes with visible overflow spill over but lose no text.
  return [...boxes]
    .filter(
      (box) =>
        box.clientWidth > 0 &&
        box.scrollWidth > box.clientWidth + 1 &&
        getComputedStyle(box).overflowX !== 'visible',
    )
    .map(({ innerText }) => innerText.replace(/\s+/g, ' ').trim());
}

/** The dialog lies inside the window and cuts nothing off. */
async function measure(scene: Scene, stage: string): Promise<void> {
  const { window } = scene.stage;
  const { open, inViewport, overflowX, textOverflow } = await probeBox(window, DIALOG);
  const cutTexts = await window.run<string[]>(`(${readCutTexts})()`);
  scene.check(
    `diyalog: ${stage}`,
    { open, inViewport, overflowX, textOverflow, cutTexts },
    { open: true, inViewport: true, overflowX: false, textOverflow: [], cutTexts: [] },
  );
}

/** A new package of legal values is announced, previewed and imported. */
export async function smokeBesleme(scene: Scene): Promise<void> {
  const { feedText, packageBytes, publicKeyPem } = buildFeed();
  // Resolving against the feed's address replaces its last path segment, so the package is served
  // from beside the feed.
  const files = new Map([
    [PARAMETER_FEED_URL, feedText],
    [new URL('zevra-parametre-2026.10.1.zvparam', PARAMETER_FEED_URL).href, packageBytes.toString()],
  ]);
  fakeNetwork(
    scene,
    async (address) => {
      const file = files.get(String(address));
      return file === undefined ? new Response('', { status: 404 }) : new Response(file);
    },
    { packageKey: publicKeyPem },
  );

  const user = new User(scene.stage.window);
  await user.opens('/uyum/yasal-parametreler');
  await user.presses('Resmî kaynaklardan güncelle');
  await user.sees('Yok (yerleşik başlangıç seti)', DIALOG);
  await measure(scene, 'açık');
  await user.presses('Şimdi denetle', DIALOG);
  await scene.shows('paket duyuruldu', user.sees('1 parametre sürümü, 1 takvim kalemi', DIALOG));
  await measure(scene, 'yeni paket');
  await user.presses('İndir ve içe aktar', DIALOG);
  await scene.shows('önizleme', user.sees('Kurumlar vergisi oranı', `${DIALOG} table`));
  await measure(scene, 'önizleme');
  await user.presses('Uygula', DIALOG);
  await scene.shows('içe aktarıldı', user.sees('1 sürüm ve 1 takvim kalemi eklendi', DIALOG));
  await measure(scene, 'içe aktarıldı');

  const versions = await scene.call('uyum.parametreler', {});
  // The code and start date single out the imported version among those already stored; a second
  // copy of it would also fail the check.
  const added = versions.filter(({ code, validFrom }) => code === 'KV_ORANI' && validFrom === '2041-01-01');
  scene.check(
    'saklanan değer',
    added.map(({ value }) => value),
    ['0.275'],
  );
}
