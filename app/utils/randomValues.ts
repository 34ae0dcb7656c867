import {random} from '../platform/random';

/** The two ends come up half as often as the numbers between them. */
export const getRandomNum = (min: number, max: number) => min + Math.round(random.fraction() * (max - min));

/** Every integer of the range equally often. */
export const randomFrom = (min: number, max: number) => Math.floor(random.fraction() * (max - min + 1) + min);

const CHARACTERS = '0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ';

/** `min` characters, or with `randomLength` a number of them between `min` and `max`. */
export function randomWord(randomLength: boolean, min: number, max = min): string {
  const length = randomLength ? getRandomNum(min, max) : min;
  return Array.from({length}, () => CHARACTERS[getRandomNum(0, CHARACTERS.length - 1)]).join('');
}

export function generateRandomNumber(digits: number): string {
  return random
    .fraction()
    .toFixed(15)
    .slice(2, 2 + digits)
    .padEnd(digits, '0');
}

const COLORS = [
  '#E74C3C',
  '#C0392B',
  '#1ABC9C',
  '#16A085',
  '#2ECC71',
  '#27AE60',
  '#3498DB',
  '#2980B9',
  '#9B59B6',
  '#8E44AD',
  '#34495E',
  '#2C3E50',
  '#E67E22',
  '#D35400',
  '#7F8C8D',
];
export const genColor = () => COLORS[getRandomNum(0, COLORS.length - 1)];
