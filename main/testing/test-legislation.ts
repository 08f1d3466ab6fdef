/*
 * Builds records of laws and rulings from the few facts that a test cares about, with plain values
 * for the rest. `testLaw` and `testRuling` only return a record; `storeLaw` also writes the law
 * through the given `repo`. Unless told otherwise, both kinds were accessed at `TEST_TIME`.
 */
import { maddeTuruOnekten } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import type { AyristirilmisMadde, AyristirilmisMevzuat, Ozelge } from '#shared/mevzuat/kayit/parsed.ts';
import type { RepoContext } from '../db/history/save.ts';
import { kaydetMevzuatSurumu } from '../db/stores/mevzuat/depo/write-text.ts';
import { mevzuatKaydi, ozelgeKaydi } from '../mevzuat/depo/records.ts';
import { TEST_TIME } from './test-core.ts';

type Article = string | (Partial<AyristirilmisMadde> & { metin: string });

/** A law whose articles are given by their keys; a text alone is an article in force. */
export function testLaw(
  numara: string,
  articles: Readonly<Record<string, Article>>,
  facts: Partial<AyristirilmisMevzuat> & { erisimTarihi?: string } = {},
) {
  // The access time belongs to the record around the law, so it is taken out here; the other facts
  // are spread over the parsed law and may replace even its list of articles.
  const { erisimTarihi = TEST_TIME, ...known } = facts;
  const maddeler = Object.entries(articles).map(([anahtar, article], index): AyristirilmisMadde => {
    // A key such as 'a_b:3' yields the number '3' and looks up the kind by 'a b'. Without a colon
    // the number is empty. The order of the keys sets `sira`, from 1, and an article given as an
    // object can override each of these.
    const [tur = '', no = ''] = anahtar.split(':');
    const given = typeof article === 'string' ? { metin: article } : article;
    return {
      sira: index + 1,
      tur: maddeTuruOnekten(tur.replace('_', ' ')),
      no,
      anahtar,
      baslik: null,
      yururluk: 'yururlukte',
      ...given,
    };
  });
  return mevzuatKaydi({
    parsed: {
      tur: 'kanun',
      numara,
      ad: `${numara} sayılı Kanun`,
      kabulTarihi: null,
      resmiGazeteTarihi: null,
      resmiGazeteSayisi: null,
      ustBilgi: '',
      maddeler,
      ...known,
    },
    kaynakAnahtari: `mevzuat:1.5.${numara}`,
    kaynakTuru: 'mevzuat-gov',
    kaynakBicimi: 'pdf',
    kaynakUrl: null,
    resmiUrl: `https://www.mevzuat.gov.tr/mevzuat?MevzuatNo=${numara}&MevzuatTur=1&MevzuatTertip=5`,
    erisimTarihi,
    kaynakSha256: null,
    bayt: null,
  });
}

export const testRuling = (id: number, ozelge: Partial<Ozelge> = {}, erisimTarihi = TEST_TIME) =>
  ozelgeKaydi(
    {
      id,
      kanunNo: '193',
      kanunAdi: 'GELİR VERGİSİ KANUNU',
      tarih: '2025-05-05',
      ozelgeNo: `E-${id}`,
      baslik: `Özelge ${id}`,
      url: `https://gib.gov.tr/mevzuat/kanun/433/ozelge/${id}`,
      metin: `Özelge ${id} metni`,
      kisaltildi: false,
      ...ozelge,
    },
    erisimTarihi,
  );

export const storeLaw = (repo: RepoContext, ...law: Parameters<typeof testLaw>) =>
  kaydetMevzuatSurumu(repo, testLaw(...law), 'Deneme');
