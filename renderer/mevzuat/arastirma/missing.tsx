/*
 * Offers downloads for what a stored research lacks, with one mutation for documents and another
 * for rulings. Both report through the same handlers and share one busy flag. A download does not
 * alter the research on screen, so the card asks the user to repeat it afterwards. Each button is
 * given a question that names the site to be contacted and how much will be fetched.
 */
import { Card } from '#kit/fields/card.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { ArastirmaDetayi } from '#shared/contracts/mevzuat/arastirma.ts';
import { INDIRILEBILIR_TURLER } from '#shared/mevzuat/kaynak/metin/basvuru.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { AG_KAPALI } from '../analiz/network.ts';
import { TekIndirme } from './tek-indirme.tsx';

/** What the research lacks: documents, and rulings on the laws of its topic. */
export function MissingTexts({ eksikBelgeler, ozelgeOnerileri, agAcik }: ArastirmaDetayi) {
  // Shared by both mutations. The parameter type is written out because the object is declared
  // apart from the hook calls and cannot infer it from them.
  const outcome = {
    onError: notifyError,
    onSuccess: ({ ileti }: { ileti: string }) => notifySuccess(ileti),
  };
  const document = useApiMutation('mevzuat.belgeIndir', outcome);
  const rulings = useApiMutation('mevzuat.ozelgeIndir', outcome);
  // Either running download marks all buttons busy, so documents and rulings are not fetched side
  // by side from this card. A null agNedeni means the network gives no reason to block.
  const common = {
    suruyor: document.isPending || rulings.isPending,
    agNedeni: agAcik ? null : AG_KAPALI,
  };
  // Placed after the hooks, which must run on every render. One non-empty list is enough to show
  // the card.
  if (!eksikBelgeler.length && !ozelgeOnerileri.length) return null;
  // A ruling request covers the one law of its row and a single page. Its question states the same
  // extent, so the two must be changed together.
  return (
    <Card title="Depoda olmayan belgeler" description="İndirdikten sonra araştırmayı yineleyin.">
      <ul className="grid gap-3 text-sm">
        {eksikBelgeler.map(({ tur, turAdi, no, neden, depodaSimdi }) => {
          // Undefined for a kind that cannot be downloaded; its row still tells why the document
          // is needed.
          const kind = INDIRILEBILIR_TURLER.find((known) => known === tur);
          // Used in the row, the button label and the question, so all three name the same
          // document: no 193 with turAdi 'Kanun' gives '193 sayılı Kanun'.
          const name = `${no} sayılı ${turAdi}`;
          // The store's present state decides first: a document that is there by now gets the
          // badge, whatever its kind. Otherwise a downloadable kind gets the button, and any other
          // kind gets neither.
          return (
            <li
              key={`${tur}:${no}`}
              data-testid="mevzuat-arastirma-eksik-belge"
              data-belge-no={no}
              data-depoda={depodaSimdi ? 'evet' : 'hayir'}
              className="flex flex-wrap items-center justify-between gap-2"
            >
              <span className="min-w-0 flex-1">
                <b>{name}</b>: {neden}
              </span>
              {depodaSimdi ? (
                <StatusBadge label="Depoya eklendi; aramayı yenileyin" tone="success" />
              ) : (
                kind && (
                  <TekIndirme
                    {...common}
                    etiket={`Depoya indir: ${name}`}
                    onaySorusu={`Program Mevzuat Bilgi Sistemi’ne (mevzuat.gov.tr) bağlanacak ve yalnız ${name} metnini indirecek. İndirmek istiyor musunuz?`}
                    onIndir={() => document.mutate({ tur: kind, no })}
                  />
                )
              )}
            </li>
          );
        })}
        {ozelgeOnerileri.map(({ kanunNo, neden }) => (
          <li key={kanunNo} className="flex flex-wrap items-center justify-between gap-2">
            <span className="min-w-0 flex-1">
              <b>{kanunNo} sayılı Kanunun özelgeleri</b>: {neden}
            </span>
            <TekIndirme
              {...common}
              etiket={`Özelgeleri indir: ${kanunNo}`}
              onaySorusu={`Program Gelir İdaresi Başkanlığı’nın özelge listesine (gib.gov.tr) bağlanacak ve yalnız ${kanunNo} sayılı Kanunun en yeni özelgelerinden bir sayfa indirecek. İndirmek istiyor musunuz?`}
              onIndir={() => rulings.mutate({ kanunNolari: [kanunNo], sayfaSayisi: 1 })}
            />
          </li>
        ))}
      </ul>
    </Card>
  );
}
