const names = ['corridor', 'kitchen', 'all', 'washroom', 'room', 'parlour'] as const;

/** Pictures of groups as file names, plain and selected. `name` stands in a group's `location_image` and is the text key of the label. */
export const groupIcons = names.map((name) => ({
  source: `group-${name}.png` as const,
  selected: `group-${name}_selected.png` as const,
  name,
}));

/** Every new group gets the icon after that of the last one. */
export const iconAfter = (name: string | undefined) =>
  groupIcons[(groupIcons.findIndex((icon) => icon.name === name) + 1) % groupIcons.length].name;
