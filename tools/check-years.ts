// Refuses days that are made of a year's number: a company's fiscal year need not be the calendar's.
import { globSync, readFileSync } from 'node:fs';

const FOLDERS = ['engine', 'main', 'packages', 'renderer', 'shell', 'workers'];
const MADE_OF_A_YEAR = /\}-(?:01-01|12-31)(?=[`'"])/;

/** What the law, a tariff or the user counts by the calendar, and the module that decides. */
const CALENDAR = [
  'engine/denetim/audit/compute.ts',
  'main/kaynak/gms/read.ts',
  'packages/shared/belge/taninma/sheet-choice.ts',
  'packages/shared/beyanname/kdv-iade/pool.ts',
  'packages/shared/bordro/',
  'packages/shared/mevzuat/',
  'packages/shared/oran/sektor/bands.ts',
  'packages/shared/parametre/',
  'packages/shared/rapor/relative-dates.ts',
  'packages/shared/sirket/periods/',
  'packages/shared/tesvik/doviz/limit.ts',
  'packages/shared/tesvik/girisim/obligation.ts',
  'packages/shared/tesvik/istisna/kdv/watch.ts',
  'packages/shared/vergi/gelir/gelir.ts',
  'packages/shared/vergi/kdv/iade.ts',
  'packages/shared/vergi/kdv/refund-term.ts',
  'packages/shared/vergi/mtv/mtv.ts',
  'packages/shared/vergi/binek/running-costs.ts',
  'renderer/tesvik/teknokent/report-forms.ts',
];

const files = globSync(FOLDERS.map((folder) => `${folder}/**/*.{ts,tsx}`))
  .map((file) => file.replaceAll('\\', '/'))
  .filter(
    (file) => !/\.test\.tsx?$|\/testing\//.test(file) && !CALENDAR.some((place) => file.startsWith(place)),
  );
for (const file of files)
  for (const [index, line] of readFileSync(file, 'utf8').split('\n').entries())
    if (MADE_OF_A_YEAR.test(line)) {
      console.error(
        `${file}:${index + 1} makes a day of a year: ask companyYears for a company's, lawDayOf for the law's`,
      );
      process.exitCode = 1;
    }
