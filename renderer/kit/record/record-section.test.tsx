/*
 * Renders a record table with all companies chosen and reads its headings, to see when the section
 * puts a company column of its own in front.
 */
import { screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { ALL_COMPANIES, AppContext, type AppContextValue } from '../../app/context/app-context.ts';
import { columnsOf } from '../table/columns-of.tsx';
import { renderInKit } from '../testing/kit-frame.tsx';
import { RecordSection } from './record-section.tsx';

const column = columnsOf<{ id: string; companyId: string }>();

// 'Tutar' says nothing of the company, so 'Şirket' is added before it. 'Mükellef' already names
// it, so nothing is added.
test.each([
  ['Tutar', ['Şirket', 'Tutar']],
  ['Mükellef', ['Mükellef']],
])('beside “%s” all companies’ records name theirs once', (header, headings) => {
  // Without a `companies` list the added cells find no name, but only headings are compared.
  renderInKit(
    <AppContext value={{ companyId: ALL_COMPANIES } as AppContextValue}>
      <RecordSection
        title="Kayıtlar"
        module="uyum"
        query={{ isPending: false, error: null, refetch: () => null }}
        data={[{ id: 'bir', companyId: 'ada' }]}
        columns={[column.text(header, () => 'Ada')]}
        recordOf={(row) => row}
        withoutRecord="Yok"
        empty="Kayıt yok."
      />
    </AppContext>,
  );
  const shown = screen.getAllByRole('columnheader').map(({ textContent }) => textContent);
  expect(shown).toEqual(headings);
});
