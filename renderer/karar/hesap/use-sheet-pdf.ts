import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';

/** The report window on a calculation's sheet: a saved one by its id, any other by its request. */
export function useSheetPdf() {
  const { ac, pencere } = useRaporPenceresi();
  return {
    pencere,
    open: (baslik: string, girdi: Record<string, unknown>) =>
      ac({ baslik, formats: ['pdf'], kaynak: { tur: 'ozel', kaynak: 'hesap', girdi } }),
  };
}
