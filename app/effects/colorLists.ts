import type {EffectSceneParam} from '../common/effectRecords';

/** What the user does with one list of colours. */
interface ListEdit<C> {
  /** the entry to use from now on */
  chosen?: number;
  /** -1 deletes an entry; a colour takes the place of one, or joins the list */
  value?: C | -1;
  /** that entry; absent: the one in use for a colour, the first for a deletion */
  at?: number;
}

/** The fields of an effect that hold each list: the colours, their white levels, and which entry is in use. */
const fields = {
  foreground: ['colorList', 'wList', 'colorListId'],
  background: ['colorBgList', 'wBgList', 'colorBgListId'],
  sets: ['colorsList', 'wsList', 'colorsListId'],
} as const;

interface Colors {
  foreground: string;
  background: string;
  sets: string[];
}

const withoutWhite = (value: string | string[]) => (Array.isArray(value) ? value.map(() => 0) : 0);

/** Changes the effect itself. */
export function editList<L extends keyof Colors>(
  param: EffectSceneParam,
  name: L,
  {chosen, value, at}: ListEdit<Colors[L]>,
): void {
  const [colorsField, whitesField, idField] = fields[name];
  const colors = param[colorsField] as Colors[L][] | undefined;
  const whites = param[whitesField] as (number | number[])[] | undefined;
  if (!colors) return;
  const current = param[idField] ?? 0;
  if (chosen !== undefined) param[idField] = chosen;
  else if (value === -1) {
    colors.splice(at ?? 0, 1);
    whites?.splice(at ?? 0, 1);
    if (current === colors.length) param[idField] = Math.max(0, current - 1);
  } else if (value !== undefined) {
    const entry = at ?? current;
    if (entry < colors.length) {
      colors[entry] = value;
      param[idField] = entry;
    } else {
      colors.push(value);
      whites?.push(withoutWhite(value));
      param[idField] = colors.length - 1;
    }
  }
}
