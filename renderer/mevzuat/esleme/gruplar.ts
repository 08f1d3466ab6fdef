import type { EtkiDto } from '#shared/contracts/mevzuat/esleme.ts';

/** Something of the program that a change concerns; several of its articles may say so. */
export interface EtkilenenOge {
  anahtar: string;
  etkiler: readonly EtkiDto[];
  ilk: EtkiDto;
}

/** What one change of the law concerns. */
export interface EtkiGrubu {
  anahtar: string;
  etkiler: readonly EtkiDto[];
  ogeler: readonly EtkilenenOge[];
  ilk: EtkiDto;
  /** Stands for the state of all: what still needs somebody comes first. */
  baskin: EtkiDto;
}

const ogelerOf = (impacts: readonly EtkiDto[]): EtkilenenOge[] =>
  [...Map.groupBy(impacts, ({ hedefTur, hedefKod }) => `${hedefTur}:${hedefKod}`)].flatMap(
    ([anahtar, etkiler]) => etkiler.slice(0, 1).map((ilk) => ({ anahtar, etkiler, ilk })),
  );

/** In the order in which the changes first appear. */
export const etkileriGrupla = (impacts: readonly EtkiDto[]): EtkiGrubu[] =>
  [...Map.groupBy(impacts, ({ olayAnahtari }) => olayAnahtari)].flatMap(([anahtar, etkiler]) => {
    const [ilk] = etkiler;
    const inState = (state: EtkiDto['durum']) => etkiler.find(({ durum }) => durum === state);
    if (!ilk) return [];
    const baskin = inState('yeni') ?? inState('incelendi') ?? ilk;
    return [{ anahtar, etkiler, ogeler: ogelerOf(etkiler), ilk, baskin }];
  });
