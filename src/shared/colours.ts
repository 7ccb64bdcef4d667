import { text } from '#core/words/text';

/** The colours for tags and statuses. The names are for screen readers. */
export const COLOURS = [
  { name: text('Black'), code: '#000' },
  { name: text('Pink'), code: '#F50057' },
  { name: text('Purple'), code: '#4A148C' },
  { name: text('Deep purple'), code: '#311B92' },
  { name: text('Sky'), code: '#304FFE' },
  { name: text('Cyan'), code: '#006064' },
  { name: text('Green'), code: '#1B5E20' },
  { name: text('Lime'), code: '#AEEA00' },
  { name: text('Yellow'), code: '#FFFF00' },
  { name: text('Orange'), code: '#E65100' },
  { name: text('Brown'), code: '#3E2723' },
  { name: text('Blue gray'), code: '#455A64' },
];

/** Tags from elsewhere may have a colour that isn't offered. They are shown in black. */
export const offeredColour = (code: string | undefined) => (COLOURS.find((colour) => colour.code === code) ?? COLOURS[0]!).code;
