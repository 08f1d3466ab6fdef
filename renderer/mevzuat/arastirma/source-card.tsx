/*
 * Draws one source of a research as a card: its rank and name, a line of facts, a link to the full
 * text, the quoted passage, the citation details and a note box. Nearly everything comes from
 * kaynak; the two other props only tie the note to its research and carry the topic into the
 * article link.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { ArastirmaDetayi } from '#shared/contracts/mevzuat/arastirma.ts';
import { MEVZUAT_OZELGE_ROUTE } from '#shared/mevzuat/yerler.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { maddeBaglantisi } from '../kit/gezinme.ts';
import { NotKutusu } from '../kit/not-kutusu.tsx';
import { ResmiKaynak } from '../kit/resmi-kaynak.tsx';
import { VurguluMetin } from '../kit/vurgulu-metin.tsx';

interface Props {
  /**
   * Together with the source's anahtar it tells the note box which row of which research the note
   * belongs to.
   */
  arastirmaId: string;
  /**
   * Passed as q in the link to an article; the link to an özelge carries only the document id.
   */
  konu: string;
  kaynak: ArastirmaDetayi['kaynaklar'][number];
}

export function SourceCard({ arastirmaId, konu, kaynak }: Props) {
  const { anahtar, sira, belgeId, belgeAdi, turAdi, numara, maddeEtiketi, baslik, kunye } = kaynak;
  // The quotation belongs to version kunye.surumNo. When surumDegisti is set, the badge names that
  // version and guncelSurumNo, so the reader knows the stored text has moved on since.
  const { alinti, basKesik, sonKesik, surumDegisti, guncelSurumNo } = kaynak;
  // Absent parts stay in the array and are filtered out before joining, so no separator is left
  // dangling: a kind and a date without number or institution give "kind · date". The check on
  // belgeTarihi keeps formatDate from being called without a date.
  const about = [turAdi, numara, kaynak.kurum, kaynak.belgeTarihi && formatDate(kaynak.belgeTarihi)];
  return (
    <Card
      title={`${sira}. ${belgeAdi}`}
      description={about.filter(Boolean).join(' · ')}
      actions={
        <>
          {kaynak.yururluk === 'mulga' && <StatusBadge label="Mülga" tone="neutral" />}
          {surumDegisti && (
            <StatusBadge
              label="Belge değişti"
              tone="warning"
              description={`Alıntı ${kunye.surumNo}. sürümden; depodaki güncel sürüm ${guncelSurumNo}.`}
            />
          )}
        </>
      }
    >
      <div className="grid gap-1 text-sm">
        {kaynak.belgeTuru === 'ozelge' ? (
          <ArrowLink link={{ path: MEVZUAT_OZELGE_ROUTE, search: { belge: belgeId } }}>
            Özelgeyi oku
          </ArrowLink>
        ) : (
          <ArrowLink link={maddeBaglantisi({ belge: belgeId, anahtar: kaynak.maddeAnahtari, q: konu })}>
            {[maddeEtiketi, baslik].filter(Boolean).join(' · ')}
          </ArrowLink>
        )}
        <blockquote className="border-l-2 pl-3">
          <VurguluMetin parcalar={alinti} basKesik={basKesik} sonKesik={sonKesik} />
        </blockquote>
      </div>
      <Ayrinti baslik="Künye">
        <FactList
          items={{
            'Resmî adres': kunye.resmiUrl && <ResmiKaynak url={kunye.resmiUrl}>{kunye.resmiUrl}</ResmiKaynak>,
            Erişim: formatDateTime(kunye.erisimTarihi),
            Sürüm: kunye.surumNo,
            'Metin özeti (SHA-256)': kunye.sha256,
          }}
        />
      </Ayrinti>
      <NotKutusu hedefTuru="arastirma" hedefId={arastirmaId} satirRef={anahtar} not={kaynak.not} />
    </Card>
  );
}
