/*
 * Provides the four tab bodies of the obligation centre. The general and role tabs cut the same
 * satirlar in two ways, by group and attention or by role view, and hand the pieces to
 * MerkezSatirlari. The profile tab saves one answer at a time, and the scope tab runs a query of
 * its own. The role choice belongs to the caller, while the general tab's filters are local and
 * are lost when the tab is left. After a save the profile tab changes nothing itself: new values
 * reach it through a new view prop.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField, SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { chosenOf } from '#kit/form/label-options.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { MerkezView } from '#shared/contracts/takvim/merkez.ts';
import { eksikIs, gorunumSatirlari } from '#shared/takvim/merkez/evaluate.ts';
import {
  CEVAP_ADLARI,
  CEVAPLAR,
  GORUNUMLER,
  GRUPLAR,
  MERKEZ_GORUNUM_ACIKLAMALARI,
  MERKEZ_GORUNUM_ADLARI,
  MERKEZ_GRUP_ADLARI,
  type MerkezGorunumu,
  type MerkezGrubu,
  PROFIL_DEGER_ADLARI,
} from '#shared/takvim/merkez/vocabulary.ts';
import { Answered } from '../../analiz/frame/answered.tsx';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { MerkezSatirlari } from './rows.tsx';

/**
 * The counters come from ozet and not from the filtered rows, so they stay put while the filters
 * narrow the tables below.
 */
export function GenelSekmesi({ view: { ozet, satirlar, erisim } }: { view: MerkezView }) {
  // Null means all groups and is also the value of the first filter button, so one comparison
  // marks the pressed button in either case.
  const [chosen, setChosen] = useState<MerkezGrubu | null>(null);
  const [onlyAttention, setOnlyAttention] = useState(false);
  // An applicability that ozet.uygunluk leaves out counts as 0; without the defaults the sum below
  // could become NaN.
  const { uygulanir = 0, bilgi_eksik = 0, uygulanmaz = 0, profil_uygulanmaz = 0 } = ozet.uygunluk;
  // The keys are the card titles and their order is the card order. The last two applicabilities
  // share a card: 3 uygulanmaz and 2 profil_uygulanmaz show as 5.
  const counters = {
    'Toplam iş': ozet.toplam,
    Uygulanır: uygulanir,
    'Bilgi eksik': bilgi_eksik,
    'Uygulanmaz / profile göre uygulanmaz': uygulanmaz + profil_uygulanmaz,
    'Dikkat gerektiren': ozet.dikkatGerektiren,
  };
  // Both filters must hold for a row to stay. Map.groupBy keeps the order of first appearance, so
  // rows of groups B, A, B give a table for B with two rows and then one for A; GRUPLAR orders the
  // buttons but not the tables. A group with no row left has no key and so no table, and an empty
  // map brings up the message at the end.
  const groups = Map.groupBy(
    satirlar.filter((row) => (!chosen || row.grup === chosen) && (!onlyAttention || eksikIs(row))),
    ({ grup }) => grup,
  );
  return (
    <>
      <KpiGrid ofList className="grid-cols-5 gap-3">
        {Object.entries(counters).map(([title, count]) => (
          <KpiCard key={title} title={title} value={exactCount(count)} />
        ))}
      </KpiGrid>
      <fieldset aria-label="Genel görünüm süzgeçleri" className="flex flex-wrap items-center gap-2">
        {[null, ...GRUPLAR].map((grup) => (
          <Button
            key={grup}
            size="sm"
            variant={grup === chosen ? 'default' : 'outline'}
            aria-pressed={grup === chosen}
            onClick={() => setChosen(grup)}
          >
            {grup ? MERKEZ_GRUP_ADLARI[grup] : 'Tüm gruplar'}
          </Button>
        ))}
        <CheckField label="Yalnız dikkat gerektirenler" checked={onlyAttention} onChange={setOnlyAttention} />
      </fieldset>
      {[...groups].map(([grup, rows]) => (
        <MerkezSatirlari
          key={grup}
          caption={MERKEZ_GRUP_ADLARI[grup]}
          rows={rows}
          readOnly={erisim.varsayilanGorunum === 'salt'}
        />
      ))}
      {!groups.size && <p className="text-muted">Süzgece uyan satır yok.</p>}
    </>
  );
}

/**
 * The number on each button and the rows of the table come from the same gorunumSatirlari call
 * form, so the count on the pressed button equals the rows shown. It runs for each view on every
 * render, because the counts of the views not chosen are shown too.
 */
export function RolSekmesi({
  view: { erisim, satirlar },
  gorunum,
  onGorunum,
}: {
  view: MerkezView;
  /**
   * Already resolved by the caller, which supplies the default, so there is no empty state to
   * handle here.
   */
  gorunum: MerkezGorunumu;
  onGorunum(gorunum: MerkezGorunumu): void;
}) {
  return (
    <>
      <Notice>
        Dört görünüm aynı verinin farklı sunumudur; yeni bir yetki sistemi değildir. Oturumdaki rolünüz:{' '}
        <b>{erisim.rolAdi}</b>; varsayılan görünümünüz:{' '}
        <b>{MERKEZ_GORUNUM_ADLARI[erisim.varsayilanGorunum]}</b>. Kayıt yazma ve görev oluşturma düğmeleri
        görünümden değil, yetkilerinizden gelir
        {erisim.profilDuzenleyebilir ? ' (düzenleme yetkiniz var)' : ' (düzenleme yetkiniz yok)'}.
      </Notice>
      <div role="tablist" aria-label="Rol görünümleri" className="grid grid-cols-4 gap-3">
        {GORUNUMLER.map((one) => (
          <Button
            key={one}
            role="tab"
            aria-selected={one === gorunum}
            variant={one === gorunum ? 'default' : 'outline'}
            className="grid h-auto content-start justify-start gap-0.5 whitespace-normal py-2 text-left"
            onClick={() => onGorunum(one)}
          >
            {MERKEZ_GORUNUM_ADLARI[one]}
            <span className="font-normal text-xs">
              {MERKEZ_GORUNUM_ACIKLAMALARI[one]} {gorunumSatirlari(one, satirlar).length} satır
            </span>
          </Button>
        ))}
      </div>
      <MerkezSatirlari
        caption={`${MERKEZ_GORUNUM_ADLARI[gorunum]} görünümü`}
        rows={gorunumSatirlari(gorunum, satirlar)}
        readOnly={gorunum === 'salt'}
      />
    </>
  );
}

/**
 * Keyed by deger, which is separate from the stored answer: cevap can be missing while deger still
 * has one of these three values.
 */
const VALUE_TONES = { evet: 'success', hayir: 'neutral', belirsiz: 'warning' } as const;
const ANSWER_OPTIONS = CEVAPLAR.map((value) => ({ value, label: CEVAP_ADLARI[value] }));

/**
 * There is no submit button: a change in a select saves at once. One mutation serves all
 * questions, so while an answer is being saved every select is disabled and a second answer can't
 * be sent from here in the meantime. Users without the right to edit see the same selects,
 * disabled.
 */
export function ProfilSekmesi({
  companyId,
  view: { profil, erisim },
}: {
  companyId: string;
  view: MerkezView;
}) {
  const save = useApiMutation('merkez.profilKaydet', {
    onSuccess: () => notifySuccess('Profil cevabı kaydedildi.'),
    onError: notifyError,
  });
  return (
    <Card title="Şirket profili" description="Cevaplar hangi işlerin bu şirkete uygulanacağını belirler.">
      {profil.map(({ soruKodu, soru, cevap: stored, version, deger, aciklama }) => (
        <div key={soruKodu} className="grid grid-cols-2 items-end gap-3">
          <SelectField
            label={soru}
            options={ANSWER_OPTIONS}
            value={stored ?? ''}
            disabled={!erisim.profilDuzenleyebilir || save.isPending}
            onChange={(value) => {
              // Narrows the select's plain text to a known answer; when that yields nothing, no
              // request is sent.
              const cevap = chosenOf(CEVAPLAR, value);
              // The version is the one the question was read with, so it has to come from the same
              // profil entry as soruKodu.
              if (cevap) save.mutate({ companyId, soruKodu, cevap, version });
            }}
          />
          <p className="flex items-center gap-2 pb-2 text-muted text-sm">
            <StatusBadge tone={VALUE_TONES[deger]} label={PROFIL_DEGER_ADLARI[deger]} />
            {aciklama}
          </p>
        </div>
      ))}
    </Card>
  );
}

/**
 * Covers the colour alone. The badge's text arrives as kararAdi, so a new decision needs an entry
 * here but no label.
 */
const DECISION_TONES = {
  mevcut: 'success',
  tamamlanacak: 'warning',
  eklenecek: 'danger',
  profil_uygulanmaz: 'neutral',
} as const;

/**
 * The query has an empty input, so no company takes part in it. It is called here and not in the
 * parent, so it starts when this tab is mounted. Empty kanit or sonraki leaves its paragraph out
 * of the card.
 */
export function KapsamSekmesi() {
  return (
    <Answered query={useApiQuery('merkez.kapsam', {})} what="Kapsam kararları">
      {({ kararlar }) =>
        kararlar.map(({ kod, baslik, karar, kararAdi, gerekce, kanit, sonraki }) => (
          <Card
            key={kod}
            title={baslik}
            description={gerekce}
            actions={<StatusBadge tone={DECISION_TONES[karar]} label={kararAdi} />}
          >
            {kanit.length > 0 && <p className="text-muted text-sm">Ekranlar: {kanit.join(', ')}</p>}
            {sonraki && <p>{sonraki}</p>}
          </Card>
        ))
      }
    </Answered>
  );
}
