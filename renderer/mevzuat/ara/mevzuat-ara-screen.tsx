/*
 * Runs the legislation search with the address as its single source of state. The filters read
 * from it go unchanged to the search, the report button and the assessment note, and every control
 * writes back through the same change function, so all of them describe the same search. SearchBox
 * alone holds a draft of its own until it is submitted. Without a search text no search is sent
 * and FirstSteps stands in place of the results. A second query, independent of the text, supplies
 * the filter choices and the document count that tells whether the store is empty.
 */
import { SearchIcon } from 'lucide-react';
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { DateField } from '#kit/fields/typed-fields.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { AramaYaniti } from '#shared/contracts/mevzuat/metin.ts';
import { MEVZUAT_YURURLUK_ADLARI, MEVZUAT_YURURLUK_SECENEKLERI } from '#shared/mevzuat/metin/search-input.ts';
import {
  MEVZUAT_ARAMA_YONTEM_ACIKLAMALARI,
  MEVZUAT_ARAMA_YONTEM_ADLARI,
  MEVZUAT_ARAMA_YONTEMLERI,
} from '#shared/mevzuat/metin/search-words.ts';
import { MEVZUAT_ARA_REPORT_CODE, MEVZUAT_ROUTE, MEVZUAT_SEKMESI } from '#shared/mevzuat/yerler.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { maddeBaglantisi } from '../kit/gezinme.ts';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { VurguluMetin } from '../kit/vurgulu-metin.tsx';

/**
 * Clicking one of these searches for it at once, so each must be a complete query.
 */
const ORNEK_ARAMALAR = [
  'Kanun 193 madde 40',
  'gelir vergisi istisna',
  '5510 sayılı kanun geçici madde 17',
  'sosyal içerik üreticisi',
];

/**
 * The address keys that count as filters; others are ignored. The const assertion lets Suzgec take
 * its keys from this list, so a new filter starts here.
 */
const FILTER_KEYS = ['q', 'tur', 'kurum', 'bas', 'bit', 'yururluk', 'yontem'] as const;
type Suzgec = Partial<Record<(typeof FILTER_KEYS)[number], string>>;

/** Searches the current texts of the local store. Its filters are those of its address and its report. */
export function MevzuatAraPage() {
  const [filters, setFilters] = useUrlFilters();
  // Builds the filter object from scratch, so that a cleared filter and an absent one give the
  // same query input and the same report parameters.
  const suzgec: Suzgec = Object.fromEntries(
    FILTER_KEYS.flatMap((key) => {
      // Address values may be something other than text. For example { q: 'kdv', tur: '', x: '1' }
      // becomes { q: 'kdv' }: tur is empty and x is not a listed key. Returning an empty array
      // makes flatMap drop the entry.
      const value = filters[key];
      return typeof value === 'string' && value ? [[key, value]] : [];
    }),
  );
  const { q = '' } = suzgec;
  // Filters without a search text send nothing; they wait in the address until q is filled.
  const search = useApiQuery('mevzuat.ara', suzgec, { enabled: q !== '' });
  // Needs no search text, since the filter lists and the empty-store hint are wanted before the
  // first search.
  const choices = useApiQuery('mevzuat.aramaSecenekleri', {});
  // Spreads the current filters first, so changing one keeps the rest. An empty string overrides
  // the old value and is then dropped when the address is read back, which is how a filter is
  // cleared.
  const change = (next: Suzgec) => setFilters({ ...suzgec, ...next });
  // With a search text, the skeleton stands until data or an error arrives. Results depend on data
  // alone, so they can stay in sight beside an error notice. The count is compared with 0 exactly:
  // while the choices are still loading it is undefined, and FirstSteps offers the samples instead
  // of claiming that the store is empty.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Mevzuat Arama"
        description="Depodaki kanun, tebliğ ve özelgelerin güncel metinlerinde madde madde arar."
        actions={
          <RaporAlDugmesi
            code={MEVZUAT_ARA_REPORT_CODE}
            params={suzgec}
            baslik="Mevzuat arama sonucu"
            disabledReason={q ? null : 'Önce bir arama yapın.'}
          />
        }
      />
      <GenelDegerlendirmeNotu code={MEVZUAT_ARA_REPORT_CODE} params={suzgec} />
      <Card>
        <SearchBox key={q} q={q} pending={search.isFetching} onSearch={(text) => change({ q: text })} />
        <Filters suzgec={suzgec} choices={choices.data} onChange={change} />
      </Card>
      <QueryErrorNotice error={search.error} what="Arama" onRetry={() => void search.refetch()} />
      {q && !search.data && !search.error && <Skeleton aria-busy className="h-64" />}
      {q && search.data && <Results answer={search.data} />}
      {!q && <FirstSteps empty={choices.data?.belgeSayisi === 0} onSearch={(text) => change({ q: text })} />}
      <HukukiNot />
    </div>
  );
}

/**
 * Limits what can be typed into the box; a text that comes from the address is not cut here.
 */
const LONGEST_QUERY = 200;

/**
 * Keeps the typed text to itself, so a search starts on submit and not on each keystroke.
 */
function SearchBox({ q, pending, onSearch }: { q: string; pending: boolean; onSearch(q: string): void }) {
  // The initial value is read only when the box mounts. The page therefore keys the box by q: when
  // a sample or a changed address sets another q, a new box mounts with that text. Without the key
  // the old draft would stay.
  const [text, setText] = useState(q);
  return (
    <form
      className="flex items-end gap-2"
      onSubmit={(event) => {
        // Keeps the browser from reloading the page with its own submit.
        event.preventDefault();
        // Outer spaces are cut, so ' kdv ' and 'kdv' lead to the same address and the same query.
        onSearch(text.trim());
      }}
    >
      <TextField
        className="min-w-0 flex-1"
        label="Aranan söz, kanun ya da madde"
        type="search"
        placeholder="Örneğin: Kanun 193 madde 40"
        maxLength={LONGEST_QUERY}
        value={text}
        onChange={setText}
        data-testid="mevzuat-ara-sorgu"
      />
      <Button type="submit" data-testid="mevzuat-ara-dugme" disabled={!text.trim()}>
        <SearchIcon />
        {pending ? 'Aranıyor…' : 'Ara'}
      </Button>
    </form>
  );
}

interface FilterProps {
  suzgec: Suzgec;
  /**
   * Undefined until the choices have loaded; the selects then offer only their empty label, and
   * the kurum select is absent.
   */
  choices:
    | { turler: { tur: string; turAdi: string; adet: number }[]; kurumlar: { kurum: string }[] }
    | undefined;
  /**
   * Takes just the changed key; the page merges it with the others.
   */
  onChange(next: Suzgec): void;
}

function Filters({ suzgec, choices, onChange }: FilterProps) {
  // The address can hold any text, so an unknown or missing method is shown as 'maddede'. Choosing
  // 'maddede' writes an empty string, which leaves the default out of the filters instead of
  // giving it a second spelling.
  const yontem = MEVZUAT_ARAMA_YONTEMLERI.find((known) => known === suzgec.yontem) ?? 'maddede';
  // Same scheme as the method: 'hepsi' is both the fallback and the value written back as empty.
  const yururluk = MEVZUAT_YURURLUK_SECENEKLERI.find((known) => known === suzgec.yururluk) ?? 'hepsi';
  // The kurum select appears from two institutions up, because a single one leaves nothing to
  // choose between. The explanation at the bottom follows the resolved method, so it also fits the
  // default.
  return (
    <div className="grid grid-cols-[repeat(auto-fit,minmax(11rem,1fr))] items-start gap-3">
      <SelectField
        label="Yöntem"
        value={yontem}
        options={labelOptions(MEVZUAT_ARAMA_YONTEM_ADLARI)}
        onChange={(value) => onChange({ yontem: value === 'maddede' ? '' : value })}
      />
      <SelectField
        label="Belge türü"
        value={suzgec.tur ?? ''}
        emptyLabel="Bütün türler"
        options={(choices?.turler ?? []).map(({ tur, turAdi, adet }) => ({
          value: tur,
          label: `${turAdi} (${formatInteger(adet)})`,
        }))}
        onChange={(tur) => onChange({ tur })}
      />
      <SelectField
        label="Yürürlük"
        value={yururluk}
        options={labelOptions(MEVZUAT_YURURLUK_ADLARI)}
        onChange={(value) => onChange({ yururluk: value === 'hepsi' ? '' : value })}
      />
      {(choices?.kurumlar.length ?? 0) > 1 && (
        <SelectField
          label="Kurum"
          value={suzgec.kurum ?? ''}
          emptyLabel="Bütün kurumlar"
          options={(choices?.kurumlar ?? []).map(({ kurum }) => ({ value: kurum, label: kurum }))}
          onChange={(kurum) => onChange({ kurum })}
        />
      )}
      <DateField label="İlk tarih" value={suzgec.bas ?? ''} onChange={(bas) => onChange({ bas })} />
      <DateField label="Son tarih" value={suzgec.bit ?? ''} onChange={(bit) => onChange({ bit })} />
      <p className="col-span-full text-muted text-xs">{MEVZUAT_ARAMA_YONTEM_ACIKLAMALARI[yontem]}</p>
    </div>
  );
}

/**
 * Shows one answer from the most specific part to the widest: message and warnings, the article
 * the query cites, matching documents, then matching articles. Empty lists leave out their whole
 * card.
 */
function Results({ answer }: { answer: AramaYaniti }) {
  const { sorgu, ileti, uyarilar, atif, belgeler, sonuclar } = answer;
  // A citation has separate outcomes. Without atif nothing is shown; one that was not found gives
  // its message as a warning; one with both a document and an article shows that article's text.
  // Links from the hits carry sorgu along as q, while the link of the cited article does not. In
  // the line under a hit, missing parts are filtered out before joining, so no separator is left
  // dangling, and formatDate is called only when there is a date.
  return (
    <div className="grid grid-cols-1 gap-4">
      <p data-testid="mevzuat-ara-ileti" role="status" className="font-medium text-sm">
        {ileti}
      </p>
      {uyarilar.map(eachText((text, key) => <Notice key={key}>{text}</Notice>))}
      {atif && !atif.bulundu && <Notice tone="warning">{atif.ileti}</Notice>}
      {atif?.belge && atif.madde && (
        <Card
          title={`${atif.belge.ad}, ${atif.madde.maddeEtiketi}`}
          description={atif.madde.baslik}
          actions={
            <ArrowLink
              link={maddeBaglantisi({ belge: atif.belge.id, anahtar: atif.madde.anahtar })}
              className="text-sm"
            >
              Maddeyi oku
            </ArrowLink>
          }
        >
          {atif.madde.yururluk === 'mulga' && <StatusBadge label="Mülga" tone="warning" />}
          <p
            data-testid="mevzuat-ara-atif"
            className="max-h-60 overflow-y-auto whitespace-pre-line text-sm leading-relaxed"
          >
            <VurguluMetin parcalar={atif.madde.parcalar} />
          </p>
        </Card>
      )}
      {belgeler.length > 0 && (
        <Card title="Belgeler">
          <ul className="grid gap-1.5 text-sm">
            {belgeler.map(({ belgeId, ad, numara, turAdi, maddeSayisi, yururlukDurumu }) => (
              <li key={belgeId}>
                <ArrowLink link={maddeBaglantisi({ belge: belgeId })}>
                  {ad}
                  {numara && ` (${numara})`}
                </ArrowLink>
                <span className="ml-2 text-muted text-xs">
                  {turAdi} · {formatInteger(maddeSayisi)} madde
                  {yururlukDurumu === 'mulga' && ' · Mülga'}
                </span>
              </li>
            ))}
          </ul>
        </Card>
      )}
      {sonuclar.length > 0 && (
        <Card title="Maddeler">
          <ol className="grid divide-y">
            {sonuclar.map((hit) => (
              <li key={hit.maddeId} className="grid gap-1 py-3 text-sm first:pt-0 last:pb-0">
                <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
                  <ArrowLink
                    link={maddeBaglantisi({ belge: hit.belgeId, anahtar: hit.anahtar, q: sorgu })}
                    className="font-medium"
                  >
                    {hit.belgeAdi}, {hit.maddeEtiketi}
                  </ArrowLink>
                  {hit.yururluk === 'mulga' && <StatusBadge label="Mülga" tone="warning" />}
                </div>
                <p className="text-muted text-xs">
                  {[hit.turAdi, hit.numara, hit.belgeTarihi && formatDate(hit.belgeTarihi), hit.baslik]
                    .filter(Boolean)
                    .join(' · ')}
                </p>
                <p className="leading-relaxed">
                  <VurguluMetin parcalar={hit.parcalar} basKesik={hit.basKesik} sonKesik={hit.sonKesik} />
                </p>
              </li>
            ))}
          </ol>
        </Card>
      )}
    </div>
  );
}

/**
 * Fills the page before the first search: an empty store leads to the place where laws are
 * downloaded, otherwise sample searches are offered.
 */
function FirstSteps({ empty, onSearch }: { empty: boolean; onSearch(q: string): void }) {
  if (empty)
    return (
      <EmptyState
        icon={SearchIcon}
        title="Aranacak metin yok"
        description="Arama bu bilgisayardaki mevzuat deposunda yapılır. Önce bir kanun indirin."
        action={
          <ArrowLink link={{ path: MEVZUAT_ROUTE, search: MEVZUAT_SEKMESI }}>Mevzuat deposunu aç</ArrowLink>
        }
      />
    );
  // A sample takes the same path as the form: it sets q in the address, which enables the query.
  return (
    <Card title="Örnek aramalar">
      <div className="flex flex-wrap gap-2">
        {ORNEK_ARAMALAR.map((sample) => (
          <Button key={sample} variant="outline" size="sm" onClick={() => onSearch(sample)}>
            {sample}
          </Button>
        ))}
      </div>
    </Card>
  );
}
