/*
 * Lays out a whole tax result and hands each part to the component that draws it. It calculates no
 * figures and keeps no state: the content comes in `sonuc`, and `scope` tells the tables and
 * entries whose it is. Parts that not every result has, such as the cars or the ledger entries,
 * appear when their data are there.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { MissingParameters, UsedParameters } from '#kit/figures/parameter-uses.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { YevmiyeKarti } from '#kit/yevmiye/yevmiye-karti.tsx';
import { DOGRULANMALI_NOTU } from '#shared/vergi/belge/document.ts';
import type { VergiSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { VERGI_ARAC_ADLARI } from '#shared/vergi/tools.ts';
import { CarResults } from './car-results.tsx';
import { decimalsOf, ItemList } from './item-list.tsx';
import { LedgerEntries } from './ledger-entries.tsx';
import { type ResultScope, ResultTable } from './result-table.tsx';

/** The headline figures first, then what to watch, the detail, the entries, and how it all came about. */
export function ResultView({
  sonuc,
  scope,
  outOfDate,
}: {
  sonuc: VergiSonucDto;
  scope: ResultScope;
  /** Why nothing may be written from this result any more. */
  outOfDate: string | null;
}) {
  // The figures in `kalemler` are split by `vurgu`: the marked ones become cards at the top and
  // the others go into the list, so each is shown once.
  const { kalemler, tablolar, adimlar, binekOto, indirimliKv } = sonuc;
  // The note about unconfirmed values is added as the last warning. The spread builds a new array
  // and leaves the one in `sonuc` as it is; if it stays empty, no notice is drawn.
  const warnings = [...sonuc.uyarilar, ...(sonuc.dogrulanmali ? [DOGRULANMALI_NOTU] : [])];
  // The ledger part needs a company besides its data, because its entries are written for one;
  // without a company the figures still show, but there is nothing to write. `outOfDate` goes to
  // that part alone, so the rest of an old result can still be read after the form has changed.
  return (
    <>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(15rem,1fr))] gap-4">
        {kalemler
          .filter(({ vurgu }) => vurgu)
          .map((kalem) => (
            <KpiCard
              key={kalem.key}
              title={kalem.label}
              value={kalem.figure}
              decimals={decimalsOf(kalem)}
              subtitle={kalem.aciklama}
            />
          ))}
      </div>
      <MissingParameters missing={sonuc.eksikParametreler} />
      {warnings.length > 0 && (
        <Notice tone="warning">
          <BulletList items={warnings} emptyText="" />
        </Notice>
      )}
      <ItemList kalemler={kalemler.filter(({ vurgu }) => !vurgu)} />
      {tablolar.map((table) => (
        <ResultTable key={table.key} table={table} scope={scope} />
      ))}
      {binekOto && <CarResults ek={binekOto} scope={scope} />}
      {indirimliKv && scope.companyId && (
        <LedgerEntries ek={indirimliKv} companyId={scope.companyId} outOfDate={outOfDate} />
      )}
      <Card title="Hesap adımları">
        <ol className="grid list-decimal gap-1 pl-6 text-sm marker:text-muted">
          {adimlar.map((adim, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a step may stand twice
            <li key={index}>{adim}</li>
          ))}
        </ol>
      </Card>
      <YevmiyeKarti
        journal={sonuc.journal}
        companyId={scope.companyId}
        exportTitle={`${VERGI_ARAC_ADLARI[sonuc.arac]} yevmiye maddeleri`}
        exportScope={scope.exportScope}
      />
      <Card title="Kullanılan yasal parametreler" className="min-w-0">
        <UsedParameters used={sonuc.parametreler} />
      </Card>
      <Disclaimer text={sonuc.sorumlulukNotu} />
    </>
  );
}
