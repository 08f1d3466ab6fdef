import { text } from 'drizzle-orm/sqlite-core';
import type {
  KurulusArea,
  KurulusDevamAnswer,
  KurulusKind,
  KurulusPhase,
  KurulusStepState,
} from '#shared/tesvik/kurulus/vocabulary.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** A company's formation or restructuring, from its wizard to its completion. */
export const kurulusProcesses = table('kurulus_processes', {
  id: idColumn(),
  companyId: companyColumn(),
  kind: text().$type<KurulusKind>().notNull(),
  phase: text().$type<KurulusPhase>().notNull(),
  title: text().notNull(),
  /** What the wizard was told: a text for each of its questions. */
  answersJson: text().notNull(),
  ...recordColumns(),
});

const processColumn = () =>
  text()
    .notNull()
    .references(() => kurulusProcesses.id);

export const kurulusSteps = table('kurulus_steps', {
  id: idColumn(),
  companyId: companyColumn(),
  processId: processColumn(),
  stepKey: text().notNull(),
  area: text().$type<KurulusArea>().notNull(),
  title: text().notNull(),
  state: text().$type<KurulusStepState>().notNull(),
  doneOn: text(),
  evidenceRef: text(),
  ...recordColumns(),
});

/** Whether each of the company's incentives goes on after the process. */
export const kurulusDevam = table('kurulus_devam', {
  id: idColumn(),
  companyId: companyColumn(),
  processId: processColumn(),
  questionKey: text().notNull(),
  answer: text().$type<KurulusDevamAnswer>().notNull(),
  authorityRef: text(),
  newDocRef: text(),
  carriedMinor: minorColumn(),
  ...recordColumns(),
});
