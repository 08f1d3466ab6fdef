import { ShieldCheckIcon } from 'lucide-react';

/** Tells what connecting to an accounting program can't do to its data. */
export const SecurityNote = () => (
  <div role="note" className="flex gap-2 rounded-md border border-info/30 bg-info-soft px-3 py-2 text-sm">
    <ShieldCheckIcon aria-hidden className="mt-0.5 size-4 shrink-0 text-info" />
    <p className="min-w-0">
      Zevra muhasebe programının verisini yalnız okur: bağlantı yalnız okuma izni olan kullanıcıyla kurulur,
      yazma yetkisi görülürse durur, kodda yalnız SELECT sorgusu vardır ve her okuma denetim izine yazılır.
      Yedek dosyasından aktarmada programın verisine hiç dokunulmaz; Zevra kendi salt okunur kopyasını
      kullanır.
    </p>
  </div>
);
