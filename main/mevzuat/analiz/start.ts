// What an analysis is started from, and the record that waits in the queue.
import { basename } from 'node:path';
import type { InputOf } from '#shared/contracts/define.ts';
import type { mevzuatAnalizBaslat } from '#shared/contracts/mevzuat/analiz.ts';
import { bulunamadiIletisi, refuse, ZvError } from '#shared/errors/zv-error.ts';
import { GAZETE_ANALIZ_SURUMU } from '#shared/mevzuat/gazete/analiz.ts';
import { gazeteSayisiAdi } from '#shared/mevzuat/gazete/sayi-adi.ts';
import { MEVZUAT_ANALIZ_KAYNAK_ADLARI } from '#shared/mevzuat/kart/adlar.ts';
import { ayiklaFihrist, type SakliOge } from '#shared/mevzuat/kaynak/gazete/fihrist.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { detectFileFormat } from '#workers/parse/file-format.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatAnalizleri } from '../../db/schema/index.ts';
import {
  listAcikMevzuatAnalizleri,
  listAnalizParcaOzetleri,
  listMevzuatCozumlenenAdresler,
  olusturMevzuatAnaliz,
} from '../../db/stores/mevzuat/analyses.ts';
import {
  getMevzuatGazeteSayisi,
  type MevzuatGazeteSayisi,
} from '../../db/stores/mevzuat/depo/gazette-issues.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { baglantiyiCoz, type GazeteBaglantisi } from './link.ts';
import { dosyayiOku, pdfBaytlarininOzeti } from './part-text.ts';
import type { SecilenPdf } from './stored-json.ts';

type Girdi = InputOf<typeof mevzuatAnalizBaslat>;

/**
 * `kaynak` decides which other fields exist. 'iptal' stands for a closed file dialog and has to be
 * dealt with before analizKaydi, whose parameter type excludes it.
 */
export type HazirKaynak =
  | { kaynak: 'iptal' }
  | { kaynak: 'pdf'; pdf: SecilenPdf }
  | ({ kaynak: 'baglanti' } & GazeteBaglantisi)
  | { kaynak: 'fihrist'; issue: MevzuatGazeteSayisi; ogeler: SakliOge[] };

const DIALOG = {
  title: 'Resmî Gazete PDF’ini seçin',
  filters: [{ name: 'PDF dosyası', extensions: ['pdf'] }],
} as const;

/** Asks for the file, or finds what the link or the chosen headings mean. */
export async function kaynagiHazirla(
  input: Girdi,
  db: Db,
  { deps, agAcik }: Pick<MevzuatRuntime, 'deps' | 'agAcik'>,
): Promise<HazirKaynak> {
  // Comes before the network check because a local file needs no connection. The link and the
  // chosen headings are both refused while the network is off.
  if (input.kaynak === 'pdf') return pdfSec(deps);
  if (!agAcik())
    refuse(
      'Dış bağlantı bu oturumda kapalı; Resmî Gazete sitesinden okunamaz. PDF dosyasını yükleyerek analiz edebilirsiniz.',
    );
  if (input.kaynak === 'baglanti') {
    const link = baglantiyiCoz(input.baglanti);
    return link.ok ? { kaynak: 'baglanti', ...link } : refuse(link.neden);
  }
  const { tarih, sayi, mukerrer, ogeSirasi } = input;
  const issue = getMevzuatGazeteSayisi(db, tarih, sayi, mukerrer);
  if (!issue) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Resmî Gazete sayısı'));
  // The filter walks the stored index, so the items keep the order of the issue, whatever the
  // order of the request, and a number sent twice does not double an item.
  const ogeler = ayiklaFihrist(issue.fihristJson).filter(({ sira }) => ogeSirasi.includes(sira));
  // Compared with a Set because the request may repeat a number: [3, 3, 7] has size 2, so finding
  // items 3 and 7 passes, while finding only item 3 gives 1 and throws.
  if (ogeler.length !== new Set(ogeSirasi).size)
    throw new ZvError('BULUNAMADI', bulunamadiIletisi('Seçilen başlıklardan biri bu sayıda'));
  return { kaynak: 'fihrist', issue, ogeler };
}

async function pdfSec({ pickFile }: MevzuatRuntime['deps']): Promise<HazirKaynak> {
  const yol = await pickFile(DIALOG);
  // Closing the dialog is an ordinary outcome, not an error; analizBaslat answers it with a
  // message and writes nothing.
  if (!yol) return { kaynak: 'iptal' };
  const bytes =
    (await dosyayiOku(yol)) ??
    refuse('Seçilen PDF okunamadı ya da 150 MB sınırını aşıyor. Başka bir dosya seçin.');
  // The dialog filters by extension only, so the kind of the file is decided here from its bytes.
  if (detectFileFormat(bytes) !== 'pdf')
    refuse('Seçilen dosya bir PDF değil. Resmî Gazete’nin PDF dosyasını seçin.');
  // Only the name, the path and a digest of the bytes go on from here; the content itself is not
  // put in the record.
  return { kaynak: 'pdf', pdf: { dosyaAdi: basename(yol), yol, sha256: await pdfBaytlarininOzeti(bytes) } };
}

type YeniAnaliz = Parameters<typeof olusturMevzuatAnaliz>[1];

/**
 * Builds the fields of a record without writing anything. analizBaslat calls it twice: on the
 * whole source to learn its addresses, then on what is left after known headings are taken out.
 */
function analizKaydi(source: Exclude<HazirKaynak, { kaynak: 'iptal' }>) {
  const { kaynak } = source;
  const empty = { kaynakUrl: null, gazeteTarihi: null, gazeteSayisi: null };
  // A PDF or a link makes an analysis of exactly one part. A PDF part has a null url, so it can't
  // be matched with addresses read before.
  const one = (baslik: string, url: string | null) => [{ baslik, turIpucu: null, url }];
  if (kaynak === 'pdf') {
    const { pdf } = source;
    return { ...empty, girdi: { kaynak, pdf }, baslik: pdf.dosyaAdi, parcalar: one(pdf.dosyaAdi, null) };
  }
  if (kaynak === 'baglanti') {
    const { url, tur: baglantiTuru, tarih } = source;
    // Takes what follows the last slash: an address ending in /eskiler/ornek.htm gives ornek.htm.
    const baslik = `Resmî Gazete bağlantısı: ${url.slice(url.lastIndexOf('/') + 1)}`;
    const girdi = { kaynak, url, baglantiTuru };
    return { ...empty, girdi, baslik, kaynakUrl: url, gazeteTarihi: tarih, parcalar: one(baslik, url) };
  }
  const { issue, ogeler } = source;
  const { tarih, sayi, mukerrer, kaynakUrl } = issue;
  const gazeteSayisi = gazeteSayisiAdi(sayi, mukerrer);
  // `girdi` is later compared as a JSON string, so its key order and the leaving out of a falsy
  // `mukerrer` are part of the comparison. The chosen headings are not in it; they are told apart
  // by the addresses of `parcalar`.
  return {
    girdi: { kaynak, tarih, sayi, ...(mukerrer && { mukerrer }) },
    baslik: `${formatDateTR(tarih)} · ${gazeteSayisi} sayılı Resmî Gazete · ${ogeler.length} başlık`,
    kaynakUrl,
    gazeteTarihi: tarih,
    gazeteSayisi,
    parcalar: ogeler.map(({ baslik, tur, url }) => ({ baslik, turIpucu: tur, url })),
  };
}

/** An open analysis of the same source and the same parts. */
function ayniAnaliz(db: Db, wanted: Pick<YeniAnaliz, 'kaynakTuru' | 'girdiJson' | 'parcalar'>) {
  // Order counts in this comparison. Parts chosen from an index arrive in the order of the issue,
  // so picking the same headings in another order gives the same string.
  const addresses = (parts: readonly { url?: string | null }[]) =>
    JSON.stringify(parts.map(({ url }) => url ?? null));
  // The cheap comparisons stand first, so parts are loaded only for analyses with the same source
  // and input. For a PDF the input holds path and digest, so the same content under another path
  // is a different analysis.
  return listAcikMevzuatAnalizleri(db).find(
    ({ id, kaynakTuru, girdiJson }) =>
      kaynakTuru === wanted.kaynakTuru &&
      girdiJson === wanted.girdiJson &&
      addresses(listAnalizParcaOzetleri(db, id)) === addresses(wanted.parcalar),
  );
}

/** The finished analysis in which these rules have read each of these items before: its changes would count twice. */
function okunmusAdresler(db: Db, parts: readonly { url?: string | null }[]): Map<string, string> {
  // Parts without an address fall out here, which leaves an empty list for a PDF.
  const read = listMevzuatCozumlenenAdresler(
    db,
    parts.flatMap(({ url }) => url ?? []),
  );
  // If several counting analyses have read the same address, the last one in the list stays in the
  // map.
  return new Map(
    read.flatMap(({ url, analizId }) => {
      const analysis = findById({ db }, mevzuatAnalizleri, analizId);
      // Raising GAZETE_ANALIZ_SURUMU therefore lets items be read again, since readings under the
      // former value stop counting.
      const counts = analysis?.durum === 'tamam' && analysis.ayristiriciSurumu === GAZETE_ANALIZ_SURUMU;
      return counts ? [[url, analizId] as const] : [];
    }),
  );
}

/**
 * The answers are tried in a fixed order: nothing chosen, everything read before, the same
 * analysis still open, and only then a new record.
 */
export function analizBaslat(
  source: HazirKaynak,
  ctx: HandlerContext,
  programSurumu: string,
  kuyrugaAl: (analizId: string) => void,
) {
  if (source.kaynak === 'iptal')
    return { durum: 'iptal', analizId: null, ileti: 'Dosya seçilmedi; analiz başlatılmadı.' } as const;
  const known = okunmusAdresler(ctx.db, analizKaydi(source).parcalar);
  const rest =
    source.kaynak === 'fihrist'
      ? { ...source, ogeler: source.ogeler.filter(({ url }) => !known.has(url)) }
      : source;
  const [earlier] = known.values();
  // With 5 headings of which 2 are known, 3 remain and the start goes on with those. With all 5
  // known, the analysis of the first known address is returned. A link has nothing to leave out,
  // so one earlier reading settles it.
  if (earlier && !(rest.kaynak === 'fihrist' && rest.ogeler.length))
    return {
      durum: 'basladi',
      analizId: earlier,
      ileti: 'Seçtikleriniz daha önce çözümlendi; sonuçları aşağıda.',
    } as const;
  // Built from `rest`, so the title, the part count and the search for an open twin concern only
  // headings still to be read.
  const { girdi, ...fields } = analizKaydi(rest);
  const wanted = { ...fields, kaynakTuru: source.kaynak, girdiJson: JSON.stringify(girdi) };
  const open = ayniAnaliz(ctx.db, wanted);
  // Also answers 'basladi', so the caller can follow the open analysis by its id just like a new
  // one.
  if (open)
    return {
      durum: 'basladi',
      analizId: open.id,
      ileti: 'Bu analiz zaten sürüyor; ilerlemesini aşağıdan izleyebilirsiniz.',
    } as const;
  const { analiz } = olusturMevzuatAnaliz(
    ctx.repo,
    { ...wanted, erisimTarihi: ctx.now, ayristiriciSurumu: GAZETE_ANALIZ_SURUMU, programSurumu },
    'Resmî Gazete analizi kuyruğa alındı',
  );
  const { id, baslik } = analiz;
  auditRecord(ctx, {
    table: 'mevzuat_analizleri',
    id,
    after: { kaynak: source.kaynak, baslik, parcaSayisi: fields.parcalar.length },
  });
  // Waits for the commit so that the queue does not get an id whose record might still be rolled
  // back.
  ctx.afterCommit(() => kuyrugaAl(id));
  const label = MEVZUAT_ANALIZ_KAYNAK_ADLARI[source.kaynak];
  const skipped = known.size ? ` Daha önce çözümlenen ${known.size} başlık yeniden okunmaz.` : '';
  return {
    durum: 'basladi',
    analizId: id,
    ileti: `Analiz kuyruğa alındı (${label}). İlerleme aşağıda canlı görünür; uygulamayı kapatırsanız kaldığı yerden sürer.${skipped}`,
  } as const;
}
