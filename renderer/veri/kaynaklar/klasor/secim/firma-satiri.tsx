/*
 * Draws one firm of the scanned folder with its selection box, year chips, book type question,
 * manual entry and details. The selection is owned by the parent: a click here builds the complete
 * next selection and hands it up, and the new state comes back through the props. The box and the
 * chips call the same functions as the list's bulk actions, with this row as the only one, so
 * single and bulk choices follow the same rules. Only the opened details and the text being typed
 * are local state. A correction made by hand is saved through the API first and then reported to
 * the parent.
 */
import { useState } from 'react';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Checkbox } from '#kit/primitives/choice.tsx';
import type { Verdict } from '#shared/belge/verdict.ts';
import { type KunyeSatiri, MUKELLEF_TURU_ETIKETLERI } from '#shared/kaynak/kunye/satir.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { useApiMutation } from '../../../../app/api/hooks.ts';
import { DefterTuruAlani } from '../../defter-turu-alani.tsx';
import type { BirlesikSatir } from './merge.ts';
import {
  gorunenleriSec,
  type Secim,
  secilebilirMi,
  secimOf,
  topluYilSec,
  yeniDefterSorulurMu,
} from './selection.ts';
import { YilCipleri, yearFacts, yearProgress } from './yil-cipleri.tsx';

/**
 * Carries the corrected row together with a new assessment, so the receiver can replace both at
 * once.
 */
export type OnCorrected = (corrected: { satir: KunyeSatiri; degerlendirme: Verdict }) => void;

interface Props {
  scanId: string;
  row: BirlesikSatir;
  /**
   * The selection of the whole list, not of this row; secimOf picks out this row's part.
   */
  secim: Secim;
  /** The years to which the list is filtered. */
  bound: readonly number[];
  /**
   * Takes the full next selection. Passing only this row's part would drop the other firms'
   * choices.
   */
  onSecim(secim: Secim): void;
  onCorrected: OnCorrected;
  ortakDefterTuru: BookType | null;
  /**
   * The answer for this firm alone. It is undefined when the list holds no entry under this row's
   * key, while null is a value the field itself can send.
   */
  defterTuru: BookType | null | undefined;
  onDefterTuru(defterTuru: BookType | null): void;
}

/**
 * Testing tur first matters to the types as well: arsivde and ad are read only once the record is
 * known to exist. The archive test precedes the last badge, since an archived company would
 * otherwise show as plainly registered.
 */
function Registration({ kayit }: Pick<KunyeSatiri, 'kayit'>) {
  if (kayit.tur === 'yeni') return <StatusBadge label="Yeni" tone="info" />;
  if (kayit.arsivde) return <StatusBadge label="Arşivde; aktarılırsa geri alınır" tone="warning" />;
  return <StatusBadge label="Zevra’da kayıtlı" tone="success" description={kayit.ad} />;
}

export function KlasorFirmaSatiri({
  scanId,
  row,
  secim,
  bound,
  onSecim,
  onCorrected,
  ortakDefterTuru,
  defterTuru,
  onDefterTuru,
}: Props) {
  const [detailed, setDetailed] = useState(false);
  const { secili, yillar } = secimOf(secim, row.key);
  // Falls back from the title to the folder's name and then to a fixed text, so the box's
  // accessible label always has a name in it.
  const name = row.unvan ?? row.klasorAdi ?? 'Adı okunamayan firma';
  // Falsy entries are filtered out before joining. The taxpayer type is shown only beside a
  // number; a row without a number shows the waiting text in its place. The strict comparison with
  // false keeps a firm of unknown status from being labelled passive.
  const facts = [
    row.kimlikNo ?? BILGI_BEKLENIYOR,
    row.kimlikNo && MUKELLEF_TURU_ETIKETLERI[row.mukellefTuru],
    row.aktif === false && 'Pasif',
  ];
  return (
    <div className="grid gap-1.5 border-b px-3 py-2 text-sm">
      <div className="flex items-center gap-2">
        <Checkbox
          aria-label={`${name} firmasını seç`}
          disabled={!secilebilirMi(row)}
          checked={secili}
          onCheckedChange={(on) => onSecim(gorunenleriSec([row], secim, on === true, bound))}
        />
        <span className="min-w-0 truncate font-medium" title={name}>
          {name}
        </span>
        <span className="mr-auto shrink-0 text-muted text-xs">{facts.filter(Boolean).join(' · ')}</span>
        {secilebilirMi(row) && <Registration kayit={row.kayit} />}
        <Button variant="ghost" size="sm" aria-expanded={detailed} onClick={() => setDetailed(!detailed)}>
          Ayrıntı
        </Button>
      </div>
      <div className="grid gap-1.5 pl-6">
        <YilCipleri
          row={row}
          chosen={yillar}
          onChange={(yil, on) => onSecim(topluYilSec([row], secim, yil, on))}
        />
        {row.birlesik && (
          <p className="text-muted text-xs">
            Aynı vergi numaralı {row.birlesik.kayitSayisi} kayıt birleştirildi.
            {row.birlesik.cakisanYillar.map(
              (yil) => ` ${yil} için ${row.birlesik?.kullanilan[yil]} kullanılır.`,
            )}
          </p>
        )}
        {secili && yeniDefterSorulurMu(row) && (
          <DefterTuruAlani
            label="Defter türü (kaynakta yazmıyor)"
            ortak={ortakDefterTuru}
            value={defterTuru}
            onChange={onDefterTuru}
          />
        )}
        {row.neden && <p className="text-warning text-xs">{row.neden}</p>}
        {(row.neden || row.tamamlama !== 'yok') && (
          <ElleGiris scanId={scanId} row={row} onCorrected={onCorrected} />
        )}
        {detailed && <SatirDetayi row={row} />}
      </div>
    </div>
  );
}

/**
 * Indexed by siklik, so a new frequency in the shared type needs its label here.
 */
const FREQUENCIES = { aylik: 'Aylık', uc_aylik: 'Üç aylık', belirsiz: 'Belirsiz' };

/**
 * Shows what the source gave for the firm and puts the waiting text wherever a value is missing,
 * so a gap is visible instead of the line vanishing.
 */
function SatirDetayi({ row }: { row: KunyeSatiri }) {
  const facts = {
    'Vergi dairesi': row.vergiDairesi,
    Adres: [row.adres, row.ilce, row.il].filter(Boolean).join(' '),
    'Faaliyet kodu (doğrulanmalı)': row.faaliyetKodu,
    'Kaynak klasör': row.klasorAdi,
    'SGK kanun no': row.sgk.kanunNo,
    'SGK işyeri türü': row.sgk.isyeriTuru,
    'SGK dosya açılış': row.sgk.dosyaAcilis,
    'İŞKUR işyeri no': row.sgk.iskurIsyeriNo,
  };
  // Joins to an empty text when there are no declaration periods, which the last line of the
  // details replaces with the waiting text.
  const periods = row.beyanDonemleri
    .map(({ etiket, siklik }) => `${etiket}: ${FREQUENCIES[siklik]}`)
    .join(' · ');
  return (
    <div data-satir-detay className="grid gap-1.5 rounded-md bg-sunken p-3">
      <FactList
        items={Object.fromEntries(
          Object.entries(facts).map(([label, value]) => [label, value || BILGI_BEKLENIYOR]),
        )}
      />
      <h4 className="font-medium">Yıllar ve dönemler</h4>
      {!row.yillar.length && (
        <p>
          Bilgi bekleniyor: bu firmanın yıl verisi için veri dosyalarının içeriği okunmadı ya da eşleşmedi.
        </p>
      )}
      {row.yillar.map((year) => (
        <p key={year.yil}>
          {[`${year.yil}: ${yearFacts(year)} · dosya ${year.kaynakDosya}`, yearProgress(year)?.text]
            .filter(Boolean)
            .join(' · ')}
        </p>
      ))}
      <p>Beyan dönemleri: {periods || BILGI_BEKLENIYOR}</p>
    </div>
  );
}

/**
 * Lets the user type the title and the tax or identity number when the source gave none or a
 * doubtful one. White space is removed from the number on saving: "123 456 7890" is sent as
 * "1234567890". That is why the field takes 20 characters although the longest number has 11
 * digits. The title is sent as typed.
 */
function ElleGiris({ scanId, row, onCorrected }: Pick<Props, 'scanId' | 'row' | 'onCorrected'>) {
  // Null means the form is closed. Opening it copies the row's present values, so cancelling
  // discards the typing and the next opening starts from the row again.
  const [typed, setTyped] = useState<{ unvan: string; kimlikNo: string } | null>(null);
  // The form closes only on success. After a failure typed is left alone, so the entry stays on
  // screen next to the error and can be corrected.
  const save = useApiMutation('zirveKls.kunyeDuzelt', {
    onSuccess(corrected) {
      setTyped(null);
      onCorrected(corrected);
    },
  });
  // Must stay below both hooks, which have to run whether the form is open or closed.
  if (!typed)
    return (
      <Button
        data-elle-ac
        variant="link"
        size="sm"
        className="justify-self-start px-0"
        onClick={() => setTyped({ unvan: row.unvan ?? '', kimlikNo: row.kimlikNo ?? '' })}
      >
        Unvan ve kimlik numarasını elle gir
      </Button>
    );
  return (
    <div data-elle-giris className="grid gap-2 rounded-md bg-sunken p-3">
      <div className="grid grid-cols-2 gap-3">
        <TextField
          label="Unvan"
          maxLength={200}
          value={typed.unvan}
          onChange={(unvan) => setTyped({ ...typed, unvan })}
        />
        <TextField
          label="VKN (10 hane) / TCKN (11 hane)"
          maxLength={20}
          value={typed.kimlikNo}
          onChange={(kimlikNo) => setTyped({ ...typed, kimlikNo })}
        />
      </div>
      {save.error && (
        <p role="alert" className="text-danger">
          {errorMessage(save.error)}
        </p>
      )}
      <p className="text-muted text-xs">
        Girdiğiniz değerler yalnız bu pencerede tutulur; şirket kartı ancak seçip aktardığınızda açılır.
        Değerleri kaynaktan doğrulayın.
      </p>
      <div className="flex gap-2">
        <Button
          size="sm"
          disabled={save.isPending}
          onClick={() =>
            save.mutate({
              scanId,
              key: row.key,
              unvan: typed.unvan,
              kimlikNo: typed.kimlikNo.replace(/\s/g, ''),
            })
          }
        >
          Kaydet
        </Button>
        <Button size="sm" variant="ghost" disabled={save.isPending} onClick={() => setTyped(null)}>
          Vazgeç
        </Button>
      </div>
    </div>
  );
}
