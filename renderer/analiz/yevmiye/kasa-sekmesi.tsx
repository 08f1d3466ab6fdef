/*
 * Lays out a finished cash record as notices, findings, figures and tables; nothing is calculated
 * or fetched here. Parts whose list is empty are left out, while the figures are shown in any
 * case, even for a record the analysis couldn't be applied to. The tables come from the
 * neighbouring module and get their rows straight from the record.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { CashRecord, Severity } from '#shared/contracts/belge/yevmiye-denetim.ts';
import { formatDate } from '#shared/text/dates.ts';
import { FigureRows } from '../defter/figure-rows.tsx';
import { LargestMovements, Months, NegativeDays } from './kasa-tablolari.tsx';

/**
 * High and critical share the same tone, so only the label tells them apart. The Record type makes
 * the compiler ask for an entry when a severity is added.
 */
const SEVERITY_LOOK: Readonly<Record<Severity, { label: string; tone: Tone }>> = {
  bilgi: { label: 'Bilgi', tone: 'info' },
  dikkat: { label: 'Dikkat', tone: 'warning' },
  yuksek: { label: 'Yüksek', tone: 'danger' },
  kritik: { label: 'Kritik', tone: 'danger' },
};

/** The cash account's days: what stands out first, then the figures, then the detail. */
export function KasaSekmesi({ kasa }: { kasa: CashRecord }) {
  // The findings depend on uygulanabilir and not on the length of their list. An empty list then
  // says that nothing stands out, which would mislead if the analysis hadn't been applied at all;
  // in that case the card is missing, and neden, if set, gives the reason.
  return (
    <div className="grid min-w-0 gap-4">
      {kasa.neden && <Notice tone="warning">{kasa.neden}</Notice>}
      {kasa.uygulanabilir && <Findings findings={kasa.bulgular} />}
      <CashFigures kasa={kasa} />
      {kasa.aylar.length > 0 && <Months months={kasa.aylar} />}
      {kasa.eksiGunler.length > 0 && <NegativeDays kasa={kasa} />}
      {kasa.enYuksek.length > 0 && <LargestMovements movements={kasa.enYuksek} />}
      {kasa.sinirlar.length > 0 && (
        <Notice collapsible summary="Bu analizin sınırları">
          <BulletList items={kasa.sinirlar} emptyText="" />
        </Notice>
      )}
    </div>
  );
}

/**
 * An empty list is a result here and gets its own sentence. The code of a finding is its React
 * key, so a record may hold each code only once.
 */
function Findings({ findings }: { findings: CashRecord['bulgular'] }) {
  return (
    <Card title="Bulgular">
      {findings.length === 0 && <p className="text-muted">Kasa hareketlerinde dikkat çeken bir durum yok.</p>}
      <ul className="grid gap-3">
        {findings.map(({ kod, ciddiyet, baslik, aciklama, dayanak }) => (
          <li key={kod} className="grid gap-1">
            <span className="flex flex-wrap items-center gap-2 font-medium">
              <StatusBadge {...SEVERITY_LOOK[ciddiyet]} />
              {baslik}
            </span>
            <span>{aciklama}</span>
            <span className="text-muted text-xs">{dayanak}</span>
          </li>
        ))}
      </ul>
    </Card>
  );
}

/**
 * Passes the values on as the record holds them, in two groups: the daily balance, and the
 * comparison with the trial balance and the partners. Only the lowest and highest balance carry a
 * day as their hint.
 */
function CashFigures({ kasa }: { kasa: CashRecord }) {
  // A missing date gives undefined, so the row has no hint and formatDate is never called with
  // null.
  const dayOf = (date: string | null) => (date ? formatDate(date) : undefined);
  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <FigureRows
        title="Günlük bakiye"
        rows={[
          { label: 'En düşük bakiye', value: kasa.enDusukBakiye, hint: dayOf(kasa.enDusukBakiyeTarihi) },
          { label: 'En yüksek bakiye', value: kasa.enYuksekBakiye, hint: dayOf(kasa.enYuksekBakiyeTarihi) },
          { label: 'Yıl sonu bakiyesi', value: kasa.yilSonuBakiyesi },
          { label: 'Eksi bakiyeli gün', value: kasa.eksiBakiyeGunSayisi },
          { label: 'Hareket olan gün', value: kasa.hareketGunSayisi },
          { label: 'Kasa satırı', value: kasa.kasaSatirSayisi },
        ]}
      />
      <FigureRows
        title="Mizan ve ortaklar"
        rows={[
          { label: 'Yevmiye ile mizan farkı', value: kasa.yevmiyeMizanFarki },
          { label: 'Aktif toplamındaki payı', value: kasa.aktifOrani },
          { label: 'Ortaklardan alacak bakiyesi', value: kasa.ortakAlacakBakiyesi },
          { label: 'Kasadan ortaklara yazılan tutar', value: kasa.kasaIleOrtakFisTutari },
          { label: 'Kasadan ortaklara yazılan satır', value: kasa.kasaIleOrtakFisAdedi },
        ]}
      />
    </div>
  );
}
