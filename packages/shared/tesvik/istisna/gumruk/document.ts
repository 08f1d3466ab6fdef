/*
 * Judges whether the document recorded on a customs file can carry an exemption. The checks run
 * from the coarsest gap to the finest and the first that applies decides, so their order matters
 * and at most one message comes back. The catalogue note is worked out beforehand and goes with
 * whichever state is returned.
 */
import { formatDateTR } from '../../../text/dates.ts';
import type { DocumentCheck } from './evaluation.ts';
import type { GumrukFileData } from './file-data.ts';
import { GUMRUK_DOC_TYPES, type GumrukDocType, type GumrukPathway } from './vocabulary.ts';

/**
 * A type that isn't registered for the pathway is reported only through this note; the state
 * doesn't change.
 */
function catalogNoteOf(type: GumrukDocType | undefined, pathway: GumrukPathway): string | null {
  if (!type) return null;
  return type.pathways.includes(pathway)
    ? `${type.label}: ${type.source} (katalog sürümü ${type.version}, ${formatDateTR(type.asOf)})`
    : `${type.label} belgesi ${pathway} yolu için kataloğa kayıtlı değil; belge türünü ve yolu kontrol edin.`;
}

/** Whether an exemption may rest on the file's document; only `gecerli` will do. */
export function documentCheck({
  document,
  pathway,
  today,
}: Pick<GumrukFileData, 'document' | 'pathway' | 'today'>): DocumentCheck {
  const { typeCode, number, date, validUntil, verified } = document;
  const type = GUMRUK_DOC_TYPES.find(({ code }) => code === typeCode);
  const catalogNote = catalogNoteOf(type, pathway);
  const found = (state: DocumentCheck['state'], ...messages: string[]): DocumentCheck => ({
    state,
    messages,
    catalogNote,
  });
  // Only a lack of both means there is no document. A number without a type goes on to
  // `eksik_bilgi`.
  if (!typeCode && !number)
    return found('belge_yok', 'Muafiyet belgesi henüz kaydedilmedi; belge olmadan muafiyet kesin sayılmaz.');
  const lacking = [
    !typeCode && 'belge türü',
    !number && 'belge numarası',
    !date && 'belge tarihi',
    !validUntil && 'geçerlilik tarihi',
  ].filter(Boolean);
  if (lacking.length) return found('eksik_bilgi', `Belgede eksik bilgi var: ${lacking.join(', ')}.`);
  // ISO dates compare correctly as text. The last day still counts: a term until 2026-06-01 holds
  // on 2026-06-01.
  if (validUntil && validUntil < today)
    return found(
      'suresi_doldu',
      `Belgenin geçerlilik süresi ${formatDateTR(validUntil)} tarihinde dolmuş; yeni ithalatta muafiyet kullanılamaz, uzatma ya da yeni belge gerekir.`,
    );
  if (!type) return found('dogrulanmali', 'Belge türü kataloğa kayıtlı değil; geçerliliği doğrulanmalıdır.');
  if (type.validity !== 'dogrulanmali') return found('gecerli');
  // The user's confirmation matters only for types whose validity the catalogue itself leaves
  // open.
  return verified
    ? found(
        'gecerli',
        'Belge türünün geçerliliği kullanıcı tarafından resmî belge listesinden doğrulandı olarak işaretlendi; bu doğrulama program tarafından yapılmamıştır.',
      )
    : found(
        'dogrulanmali',
        'Belge türünün güncel geçerliliği resmî belge listesinden doğrulanamadı; muafiyet kullanılmadan önce Tek Pencere belge listesinden kontrol edin.',
      );
}
