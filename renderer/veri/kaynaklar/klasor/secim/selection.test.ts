/*
 * Checks how rows sharing a tax number are merged, and how the choices of firms and years feed the
 * check that holds back an import. Two small builders fill in complete rows and years, so a test
 * spells out just the fields it turns on. The third test chains the selection functions: the
 * result of one choice goes into the next, and the outcomes are then put to secimEngeli.
 */
import { expect, test } from 'vitest';
import { bosKunye } from '#shared/kaynak/kunye/kunye.ts';
import type { KunyeSatiri, YilSatiri } from '#shared/kaynak/kunye/satir.ts';
import { vknBirlestir } from './merge.ts';
import { BOS_SECENEKLER, gorunenleriSec, secimEngeli, topluYil, topluYilSec } from './selection.ts';

/**
 * By default a year has not been imported, so eklenebilirYillar offers it unless `more` says
 * otherwise.
 */
const year = (yil: number, more: Partial<YilSatiri> = {}): YilSatiri => ({
  yil,
  dosyaId: '',
  kaynakDosya: '',
  fisSatiri: null,
  ilkTarih: null,
  sonTarih: null,
  eklendi: false,
  yilKaynagi: 'yol',
  ...more,
});
/**
 * Without a tax number the row is also 'okunamadi', so secilebilirMi refuses it on both counts.
 * The 'yeni' record is what lets the question about the book type come up.
 */
const row = (key: string, kimlikNo: string | null, ...yillar: YilSatiri[]): KunyeSatiri => ({
  ...bosKunye({ kimlikNo, defterTuru: 'bilanco' }),
  key,
  yillar,
  durum: kimlikNo ? 'okundu' : 'okunamadi',
  tamamlama: 'yok',
  mukellefTuru: 'tuzel',
  klasorAdi: key,
  kaynak: 'ini',
  taramaFirmaKey: null,
  kayit: { tur: 'yeni' },
});
/**
 * Finished in the sense of tamamMi through its trial balance and analysis, although `defter` is
 * false.
 */
const done = { eklendi: true, aktarim: { mizanId: 'm', analiz: true, defter: false } };

test('rows of one tax number become one, each year from its best file', () => {
  const rows = [
    row('eski', '1', year(2024, { fisSatiri: 800, kaynakDosya: 'dolu.mdf' })),
    row('baska', '2'),
    row('yeni', '1', year(2025), year(2024, done)),
  ];
  // 2024 is in both rows of number 1: the file comes from 'eski' with its 800 lines, while the
  // import state is kept from 'yeni'.
  expect(vknBirlestir(rows)).toMatchObject([
    {
      key: 'yeni',
      yillar: [{ yil: 2025 }, { yil: 2024, fisSatiri: 800, ...done }],
      yilKaynaklari: { 2025: 'yeni', 2024: 'eski' },
      birlesik: { kayitSayisi: 2, cakisanYillar: [2024], kullanilan: { 2024: 'dolu.mdf' } },
    },
    { key: 'baska', birlesik: null },
  ]);
});

test('a firm whose file has changed goes on with that file, not with its branch’s fuller one', () => {
  const aktarim = { mizanId: 'm', analiz: false, defter: false, dosyaDegisti: true };
  const rows = [
    row('merkez', '1', year(2025, { eklendi: true, aktarim })),
    row('sube', '1', year(2025, { fisSatiri: 900 })),
  ];
  expect(vknBirlestir(rows)[0]?.yilKaynaklari).toEqual({ 2025: 'merkez' });
});

test('choosing many passes over finished years and unreadable firms, and asks before a card without data', () => {
  const rows = [row('a', '1', year(2026, done), year(2025), year(2024)), row('b', null, year(2025))];
  // 2026 is finished and 'b' has no tax number, so neither shows up in the result.
  const all = gorunenleriSec(rows, {}, true);
  expect(all).toEqual({ a: { secili: true, yillar: [2025, 2024] } });
  expect(gorunenleriSec(rows, {}, true, [2024]).a?.yillar).toEqual([2024]);
  // 'en-yeni' first cuts the choice to 2025; taking 2025 away then leaves the firm chosen with no
  // year.
  const none = topluYilSec(rows, topluYil(rows, all, 'en-yeni'), 2025, false);
  expect(none).toEqual({ a: { secili: true, yillar: [] } });
  expect(secimEngeli(rows, none, BOS_SECENEKLER)).toContain('yalnız şirket kartı');
  const ready = { ...BOS_SECENEKLER, yetkili: true };
  expect(secimEngeli(rows, all, ready)).toBeNull();

  // A commercial company's book type is set by law, a sole trader's is not.
  const untold = rows.map((one) => ({ ...one, defterTuru: null, unvan: 'Can Demir' }));
  expect(secimEngeli(untold, all, ready)).toContain('Can Demir için defter türünü seçin');
  expect(secimEngeli(untold, all, { ...ready, defterTurleri: { a: 'isletme' } })).toBeNull();
  expect(secimEngeli(untold, all, { ...ready, ortakDefterTuru: 'isletme' })).toBeNull();
  expect(
    secimEngeli(
      untold.map((one) => ({ ...one, unvan: 'Demir Ltd. Şti.' })),
      all,
      ready,
    ),
  ).toBeNull();
});
