// One article of a stored text with all that belongs to it.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { MaddeYaniti, mevzuatMadde } from '#shared/contracts/mevzuat/metin.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { metindenAtiflar } from '#shared/mevzuat/atif/in-text.ts';
import { maddeAnahtarindanEtiket, maddeEtiketiOlustur } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import { vurgula } from '#shared/mevzuat/metin/highlight.ts';
import { yururlukIbareleri } from '#shared/mevzuat/metin/ibareler.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatSurumleri } from '../../db/schema/index.ts';
import {
  getMevzuatMaddeByAnahtar,
  listMevzuatMaddeOzetleri,
  type MevzuatMaddesi,
} from '../../db/stores/mevzuat/depo/articles.ts';
import type { MevzuatBelgesi } from '../../db/stores/mevzuat/depo/documents.ts';
import { listMevzuatSurumleri } from '../../db/stores/mevzuat/depo/versions.ts';
import { type AtifHedefi, atifHedefiBul, atifVerenleriBul } from './citations.ts';
import { belgeBilgisi, belgeyiAl } from './document-views.ts';

/**
 * Goes from document to version, then to the table of contents and the article. A version that
 * isn't there is an error, but an article that isn't there is a normal answer with madde null and
 * a message, so the reader still gets the contents and the list of versions to go on from.
 */
export function maddeyiOku(
  db: Db,
  { belgeId, surumId, anahtar, q }: InputOf<typeof mevzuatMadde>,
): ResultOf<typeof mevzuatMadde> {
  const belge = belgeyiAl(db, belgeId);
  // A version asked for by id wins over the document's current one.
  const surum = findById({ db }, mevzuatSurumleri, surumId ?? belge.guncelSurumId ?? '');
  // Covers both an unknown id and a version that belongs to another document; without the
  // comparison, one document's heading could stand above another's text.
  if (surum?.belgeId !== belge.id) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Belgenin bu sürümü'));
  const toc = listMevzuatMaddeOzetleri(db, surum.id);
  // An empty key counts as none, hence the || here: the first article is opened. In a version
  // without articles nothing is wanted and madde stays undefined.
  const wanted = anahtar || toc[0]?.anahtar;
  const madde = wanted ? getMevzuatMaddeByAnahtar(db, surum.id, wanted) : undefined;
  // This is -1 when no article was found, but it is used only when there is one. At the first
  // article the place is 0, so the previous entry is toc[-1], which is undefined and becomes null;
  // the end of the list works the same way.
  const place = toc.findIndex(({ id }) => id === madde?.id);
  // Current is whatever the document points to, not the highest number, so the mark moves as soon
  // as that pointer does.
  const sideOf = ({ id, surumNo, erisimTarihi }: typeof surum) => ({
    id,
    surumNo,
    erisimTarihi,
    guncel: id === belge.guncelSurumId,
  });
  return {
    belge: belgeBilgisi(belge),
    surum: { ...sideOf(surum), ustBilgi: surum.ustBilgi },
    surumler: listMevzuatSurumleri(db, belge.id).map(sideOf),
    icindekiler: toc.map(({ anahtar: key, tur, no, baslik, yururluk }) => ({
      anahtar: key,
      baslik,
      yururluk,
      etiket: maddeEtiketiOlustur(tur, no),
    })),
    madde: madde
      ? {
          ...maddeDto(db, belge, madde, q),
          onceki: toc[place - 1]?.anahtar ?? null,
          sonraki: toc[place + 1]?.anahtar ?? null,
        }
      : null,
    ileti: madde
      ? null
      : `${maddeAnahtarindanEtiket(wanted ?? null) ?? 'Seçilen madde'} bu belgenin ${surum.surumNo}. sürümünde yok.`,
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}

type Madde = NonNullable<MaddeYaniti['madde']>;

/**
 * Leaves out the neighbours, because they depend on the table of contents, which only the caller
 * has. Links within an older version keep its id, so the reader stays in that version; for other
 * links the version is null.
 */
function maddeDto(
  db: Db,
  belge: MevzuatBelgesi,
  madde: MevzuatMaddesi,
  sorgu: string,
): Omit<Madde, 'onceki' | 'sonraki'> {
  /** Other documents are shown as they are now. */
  const yerOf = ({ belgeId, anahtar, surumId }: AtifHedefi) => ({
    belgeId,
    anahtar,
    surumId: belgeId === belge.id && surumId !== belge.guncelSurumId ? surumId : null,
  });
  // Searches in the version the article was read from, so that citations inside the document match
  // the text on screen.
  const { atifVerenler, sinirli } = atifVerenleriBul(db, belge, madde.surumId, madde);
  return {
    anahtar: madde.anahtar,
    etiket: maddeEtiketiOlustur(madde.tur, madde.no),
    baslik: madde.baslik,
    yururluk: madde.yururluk,
    parcalar: vurgula(madde.metin, sorgu),
    ibareler: yururlukIbareleri(madde.metin),
    atiflar: metindenAtiflar(madde.metin).map((atif) => {
      // Without a target the reason takes the place of the description, and the link is null.
      const { hedef, neden } = atifHedefiBul(db, belge, madde.surumId, atif);
      return {
        metin: atif.metin,
        aciklama: hedef ? `${hedef.belgeAdi}, ${hedef.maddeEtiketi}` : neden,
        hedef: hedef && yerOf(hedef),
      };
    }),
    atifVerenler: atifVerenler.map((veren) => ({
      belgeAdi: veren.belgeAdi,
      maddeEtiketi: veren.maddeEtiketi,
      atifMetni: veren.atifMetni,
      hedef: yerOf(veren),
    })),
    atifVerenSinirli: sinirli,
  };
}
