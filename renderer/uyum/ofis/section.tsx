import type { ComponentProps } from 'react';
import { RecordSection } from '#kit/record/record-section.tsx';

type Props<Row> = Omit<ComponentProps<typeof RecordSection<Row>>, 'module' | 'withoutRecord'>;

/** One kind of office record. */
export const OfisSection = <Row,>(props: Props<Row>) => (
  <RecordSection {...props} module="uyum" withoutRecord="Portföyde değil" />
);

export const NO_CLIENT = 'Önce Mükellef Portföyü ekranından bir mükellef ekleyin.';
