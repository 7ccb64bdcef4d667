import { text } from '#core/words/text';

/** What tags and statuses can be drawn in; the names are for those who listen. */
export const COLOURS = [
  { name: text('BLACK'), code: '#000' },
  { name: text('PINK'), code: '#F50057' },
  { name: text('PURPLE'), code: '#4A148C' },
  { name: text('DEEP PURPLE'), code: '#311B92' },
  { name: text('SKY'), code: '#304FFE' },
  { name: text('CYAN'), code: '#006064' },
  { name: text('GREEN'), code: '#1B5E20' },
  { name: text('LIME'), code: '#AEEA00' },
  { name: text('YELLOW'), code: '#FFFF00' },
  { name: text('ORANGE'), code: '#E65100' },
  { name: text('BROWN'), code: '#3E2723' },
  { name: text('BLUE GRAY'), code: '#455A64' },
];

/** Tags of other origin may have a colour that isn't offered: they become black. */
export const offeredColour = (code: string | undefined) => (COLOURS.find((colour) => colour.code === code) ?? COLOURS[0]!).code;
