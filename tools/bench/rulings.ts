// An archive of 20,000 tax rulings: a page of it, an article looked for in their texts, and a research over all of them.
import { systemContext } from '#main/db/history/save.ts';
import { kaydetMevzuatSurumu } from '#main/db/stores/mevzuat/depo/write-text.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import { testRuling } from '#main/testing/test-legislation.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

const IMMEDIATE_MS = 100;
const RULINGS = 20_000;
const PARAGRAPHS = 8;
const ARTICLES = 120;
const ROUNDS = 4;
const WORDS =
  'kira gelir vergi istisna kazanç gider stopaj beyanname mükellef ticari indirim şirket iştirak temettü fatura'.split(
    ' ',
  );

/**
 * The text follows from the seed alone, so every run searches the same archive. Seed 39 names
 * article 40, and so does every 120th seed after it; the square of the position keeps the words
 * from simply repeating in list order.
 */
const paragraph = (seed: number): string =>
  `193 sayılı Gelir Vergisi Kanununun ${(seed % ARTICLES) + 1} inci maddesinde ${Array.from({ length: 90 }, (_, at) => WORDS[(seed * 7 + at * at * 3) % WORDS.length]).join(' ')}.`;

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { db, sqlite } = core.database;
  const repo = systemContext(db, TEST_TIME);
  sqlite.exec('BEGIN');
  for (let number = 1; number <= RULINGS; number++) {
    // Neighbouring rulings share seven of their eight paragraphs. Article 40 stands in those whose
    // number leaves 32 to 39 when divided by 120, so the search for it finds about one ruling in
    // fifteen.
    const metin = Array.from({ length: PARAGRAPHS }, (_, at) => paragraph(number + at)).join('\n');
    // The remainders keep months within 01 to 09 and days within 10 to 18, so each date is valid:
    // ruling 20 gets 2015-03-12.
    const tarih = `${2010 + (number % 15)}-0${1 + (number % 9)}-1${number % 9}`;
    kaydetMevzuatSurumu(repo, testRuling(number, { tarih, metin, kanunNo: number % 3 ? '193' : '5520' }), '');
  }
  sqlite.exec('COMMIT');
  // These are functions and not started calls, so that each round does the work anew and inside
  // the measured stretch. The keys become part of the printed names.
  const roads = {
    'sayfası açılırken': () => owner.call('mevzuat.ozelgeListe', { konu: 'kira istisnası', sayfa: 40 }),
    'metinlerinde madde aranırken': () => owner.call('mevzuat.ozelgeListe', { kanunNo: '193', madde: '40' }),
    'içinde konu araştırılırken': () =>
      owner.call('mevzuat.arastirmaYap', { konu: '193 sayılı Kanun kira istisnası' }),
  };
  const measurements: Measurement[] = [];
  for (const [road, work] of Object.entries(roads)) {
    const stretches: number[] = [];
    for (let round = 0; round < ROUNDS; round++) stretches.push(await longestStretch(work));
    measurements.push({
      name: `20.000 özelgenin ${road} en uzun duraklama, fark edilene göre`,
      ratio: Math.min(...stretches) / IMMEDIATE_MS,
      goal: 1,
    });
  }
  return measurements;
}
