/*
 * Looks at the data centre twice, before and after a trial balance is uploaded, and compares what
 * the page says of its sources. One function reads the page into a plain object, and another opens
 * the screen, waits, calls it and takes the picture. The scenario works on the stage's own company
 * instead of making one, so that company must still be without data when it begins.
 */
import { join } from 'node:path';
import { atlasMizanLines } from '#main/calistirma/samples/atlas-lines.ts';
import type { ShellPage } from '#shell/types.ts';
import { mizanYukle, turetmeBekle } from '../actions/uploads.ts';
import { mizanCsv } from '../fixtures/trial-balance.ts';
import { capturePng, inPage, settle, waitUntil } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';
import { baglamKur } from '../set-up.ts';
import { User } from '../user.ts';

const ROUTE = '/veri/saglik?sekme=merkez';

// Runs in the page: it crosses to it as text.
function readDataCentre() {
  // The helpers are declared inside because only the function's own text reaches the page; imports
  // and constants of this module don't exist there.
  const oneLine = (element?: HTMLElement | null) => (element?.innerText ?? '').replace(/\s+/g, ' ').trim();
  const rows = [...document.querySelectorAll<HTMLElement>('[data-veri-anahtar]')];
  // Turns the rows into an object by their key. Two rows with the same key would leave one entry,
  // which the count of nine would bring to light.
  const keyed = (read: (row: HTMLElement) => string) =>
    Object.fromEntries(rows.map((row) => [row.dataset.veriAnahtar, read(row)]));
  const text = (document.getElementById('icerik') ?? document.body).innerText;
  // The patterns need the g flag, or match would return the first hit with its groups instead of
  // all hits. No hit gives null and so 0. The look-behind keeps the end of 10,00 ₺ from counting
  // as zero money, and the lone zero must have white space or the text's edge on both sides.
  const count = (pattern: RegExp) => text.match(pattern)?.length ?? 0;
  return {
    breadcrumb: oneLine(document.querySelector<HTMLElement>('nav[aria-label^="Konum"]')),
    states: keyed((row) => row.dataset.veriDurum ?? ''),
    derived: keyed(
      (row) => row.querySelector<HTMLElement>('[data-testid="turetme-durum"]')?.dataset.turetmeDurum ?? '',
    ),
    summary: oneLine(document.querySelector<HTMLElement>('section[aria-label="Veri özeti"] p')),
    mizanText: oneLine(rows.find((row) => row.dataset.veriAnahtar === 'mizan')),
    waitingChips: count(/Bilgi bekleniyor/g),
    zeroMoney: count(/(?<!\S)0,00 ₺/g),
    loneZero: count(/(?<!\S)0(?!\S)/g),
    startHere: text.includes('Buradan başlayın'),
  };
}

/** What the data centre tells of the period at hand, with a picture of it. */
async function captureVeriMerkezi(page: ShellPage, file: string) {
  await new User(page).opens(ROUTE);
  // The rows have to be there before the page is read; otherwise the reader would return empty
  // objects without any error.
  await waitUntil(page, `document.querySelector('[data-veri-anahtar]') !== null`);
  await settle(page);
  const seen = await inPage(page, readDataCentre);
  await capturePng(page, file);
  return seen;
}

/** What a period lacks is waited for, never zero; one trial balance then brings what can be derived from it. */
export async function smokeWp21(scene: Scene): Promise<void> {
  const { window, core, dataDir, companyId } = scene.stage;
  await baglamKur(window, core, companyId);
  const empty = await captureVeriMerkezi(window, join(dataDir, 'smoke-wp21-bos.png'));
  scene.check('yer', empty.breadcrumb, 'Veri Veri Sağlığı');
  const states = Object.values(empty.states);
  scene.check('bosSatirlar', states.length, 9);
  // The set reduces the nine states to the different ones, so a single 'eksik' means that no row
  // says otherwise. The chips are counted in the whole text, where the words may occur more often,
  // hence the lower bound.
  scene.check(
    'bosHepsiBekliyor',
    { states: [...new Set(states)], chips: empty.waitingChips >= 9, startHere: empty.startHere },
    { states: ['eksik'], chips: true, startHere: true },
  );
  // Missing data must not look like an amount of zero, either as money or as a bare number.
  scene.check('bosSifirYok', [empty.zeroMoney, empty.loneZero], [0, 0]);
  scene.check('bosOzet', empty.summary, 'Henüz hazır veri kaynağı yok.');

  const [period] = await scene.call('periods.list', { companyId });
  if (!period) throw new Error('Şirketin dönemi yok.');
  const place = { companyId, periodId: period.id };
  await mizanYukle(scene, place, 'atlas-mizan-2025.csv', mizanCsv(atlasMizanLines()));
  // It is analysed without being asked for.
  await turetmeBekle(scene);
  // Exactly one run for the whole company: none would mean that the upload started no analysis,
  // two that it ran twice or that the company already had one.
  const runs = await scene.call('analiz.calistirmalar', { companyId });
  scene.check('analiz', runs.length, 1);
  await baglamKur(window, core, companyId);
  const full = await captureVeriMerkezi(window, join(dataDir, 'smoke-wp21-dolu.png'));
  scene.check('doluMizanVar', full.states.mizan, 'var');
  scene.check('doluKaynakDosyaAdi', full.mizanText.includes('Kaynak: atlas-mizan-2025.csv'));
  scene.check('doluSifirYok', full.zeroMoney, 0);
  // Only these two derived states are compared. Rows without such a mark hold an empty text in the
  // same object.
  const { analiz, bilanco_gelir } = full.derived;
  scene.check(
    'doluTuretildi',
    { analiz, bilanco_gelir },
    { analiz: 'turetildi', bilanco_gelir: 'turetildi' },
  );
  // What is derived and the connections are no sources of their own.
  scene.check('doluOzet', full.summary, '5 veri kaynağından 1 tanesi hazır.');
}
