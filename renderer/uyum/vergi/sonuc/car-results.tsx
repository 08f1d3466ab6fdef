/*
 * Draws a card for each car of a result, and below them all a note on the entries. It only lays
 * out what the calculation delivers: the calendar, the comparison and the sale are left out when
 * absent, while a car without entries says that no expense was entered for it. `scope` is passed
 * on to the tables and entries for their exports.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { YevmiyeKarti } from '#kit/yevmiye/yevmiye-karti.tsx';
import type { BinekEkDto } from '#shared/vergi/hesap/transfer.ts';
import { ItemList } from './item-list.tsx';
import { type ResultScope, ResultTable } from './result-table.tsx';

/** Each car with its calendar, its comparison, its sale and its entries. */
export function CarResults({ ek: { araclar, yevmiyeNotu }, scope }: { ek: BinekEkDto; scope: ResultScope }) {
  // Only the car whose `index` is 0 gets its entries with `acik` set. That is the number it
  // carries in the data, not its position in this list; it is also the React key, so no two cars
  // may share one.
  return (
    <>
      {araclar.map(({ index, ad, ozet, takvim, karsilastirma, satis, yevmiye }) => (
        <Card key={index} title={ad} className="min-w-0">
          <ItemList kalemler={ozet} />
          {takvim && <ResultTable table={takvim} scope={scope} />}
          {karsilastirma && (
            <>
              <ResultTable table={karsilastirma.tablo} scope={scope} />
              <Notice>{karsilastirma.cumle}</Notice>
            </>
          )}
          {satis && (
            <>
              <h3 className="font-medium">Satış sonucu</h3>
              <ItemList kalemler={satis.kalemler} />
              <BulletList items={satis.notlar} emptyText="" />
            </>
          )}
          {yevmiye.length ? (
            <Ayrinti baslik={`Yevmiye maddeleri (${yevmiye.length})`} acik={index === 0}>
              <YevmiyeKarti
                journal={yevmiye}
                companyId={scope.companyId}
                exportTitle={`${ad} yevmiye maddeleri`}
                exportScope={scope.exportScope}
              />
            </Ayrinti>
          ) : (
            <p className="text-muted text-sm">Bu araç için gider girilmedi.</p>
          )}
        </Card>
      ))}
      <p className="text-muted text-xs">{yevmiyeNotu}</p>
    </>
  );
}
