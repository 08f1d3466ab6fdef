/*
 * Shows, for one insured person's monthly earnings, the support each incentive would give, with
 * the conditions of a chosen one in a side sheet. The form's input goes straight to the call, and
 * its answer is drawn as it comes: the point reduction on top, the incentives in a table, the
 * expired ones in a card below. The only state kept here is the incentive opened from the table.
 */
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { MoneyField, NumberField } from '#kit/fields/typed-fields.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { IncentiveDto } from '#shared/bordro/tesvik/results.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { call } from '../../../app/api/call.ts';
import { CalculatorPage } from '../cerceve/calculator-page.tsx';
import { bind, bindCheck, PeriodField } from '../cerceve/fields.tsx';
import { useCalculator } from '../cerceve/use-calculator.ts';
import { INCENTIVE_FORM } from '../formlar/wages.ts';
import { PAYROLL_TOOLS } from '../tools.ts';

/**
 * Taken from the answer's type, so that the table's columns and the opened sheet change along with
 * it.
 */
type Item = IncentiveDto['items'][number];

const column = columnsOf<Item>();
/**
 * `available` is turned into one of two status keys, 'var' or 'yok', which select the label; only
 * 'var' is given a colour. The name is the column that is always shown, since without it a row's
 * figures couldn't be told apart.
 */
const COLUMNS = [
  column.text('Kod', ({ sgkCode }) => sgkCode, { givesWay: false }),
  column.text('Teşvik', ({ name }) => name, { wrap: true, alwaysShown: true }),
  column.figure('Tek başına', ({ support }) => support),
  column.figure('Toplam destek', ({ withPoints }) => withPoints),
  column.status(
    { var: 'Hesaplandı', yok: 'Hesaplanmadı' },
    ({ available }) => (available ? 'var' : 'yok'),
    'Durum',
    { var: 'success' },
  ),
  column.text('Dayanak', ({ legalBasis }) => legalBasis, { givesWay: true }),
];

function IncentiveResult({ period, pointReduction, items, expired }: IncentiveDto) {
  // Holds the whole item and not its key, so the sheet can read its text without searching the
  // list again. Null means that no sheet is open.
  const [opened, setOpened] = useState<Item | null>(null);
  // The sheet exists only while an item is set, which is why it is given a fixed `open` and closes
  // by setting the state back to null. The card of expired incentives is left out when there are
  // none, so its list needs no text for the empty case.
  return (
    <>
      <KpiGrid>
        <KpiCard title="Hazine puan indirimi" value={pointReduction} subtitle={formatMonth(period)} />
      </KpiGrid>
      <DataTable
        caption="SGK teşvikleri"
        storageKey="uyum.bordro-tesvikler"
        exportScope={formatMonth(period)}
        data={items}
        columns={COLUMNS}
        getRowId={({ key }) => key}
        onRowOpen={(item) => setOpened(item)}
        toolbar={<p className="text-muted text-sm">Şartlarını ve hesabını görmek için teşviki açın.</p>}
      />
      {expired.length > 0 && (
        <Card title="Süresi biten teşvikler" className="text-sm">
          <BulletList
            items={expired.map(({ code, name, status }) => `${code} ${name}: ${status}`)}
            emptyText=""
          />
        </Card>
      )}
      {opened && (
        <SideSheet
          open
          onOpenChange={() => setOpened(null)}
          title={opened.name}
          description={opened.legalBasis}
        >
          <FactList
            items={{
              Hesap: opened.explanation,
              Süre: opened.duration,
              Geçerlilik: opened.validity,
              'Puan indirimi': opened.notCombinableWithPoints && 'Birlikte uygulanmaz.',
              Şartlar: <BulletList items={opened.conditions} emptyText="Ek şart yok." />,
            }}
          />
        </SideSheet>
      )}
    </>
  );
}

export function IncentivesPage() {
  // No step between call and result is needed, unlike on the other wage screens: the answer
  // already has all that the table and the sheet show.
  const form = useCalculator(INCENTIVE_FORM, ({ input }) => call('bordro.tesvik', input));
  // The month is bound like any other field, since `INCENTIVE_FORM` holds nothing that has to
  // follow it; `inMonth` has no part here. Changing it leaves earnings and days as typed.
  return (
    <CalculatorPage
      stacked
      tool={PAYROLL_TOOLS.incentives}
      explainer="Bir sigortalının bir aylık kazancı için her teşvikin sağlayacağı desteği yan yana gösterir. Şartların sağlandığını varsayar; çalışan çalışan uygunluk için SGK Teşvik Uygunluğu ekranını kullanın."
      calculator={form}
      result={(answer) => <IncentiveResult {...answer} />}
    >
      <PeriodField {...bind(form, 'period')} />
      <MoneyField label="Prime esas kazanç" required {...bind(form, 'earnings')} />
      <NumberField label="Prim günü" hint="Tam ay için boş bırakın." {...bind(form, 'days')} />
      <CheckField
        label="İşyeri imalat sektöründe"
        className="col-span-full"
        {...bindCheck(form, 'manufacturing')}
      />
    </CalculatorPage>
  );
}
