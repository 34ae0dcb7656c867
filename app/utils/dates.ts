const two = (value: number) => String(value).padStart(2, '0');
const dateOf = (time?: Date | number) => new Date(time || Date.now());

/** YYYY-MM-DD, local time; now without a time */
export function getDate(time?: Date | number): string {
  const date = dateOf(time);
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}

/** HH:MM:SS, local time; now without a time */
export function getTime(time?: Date | number): string {
  const date = dateOf(time);
  return `${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}`;
}

/** "1d 02h 03m 04s", the days only when there are any */
export function formatSeconds(seconds: number): string {
  const days = Math.floor(seconds / 86400);
  const hours = Math.floor((seconds % 86400) / 3600);
  const minutes = Math.floor((seconds % 3600) / 60);
  return `${days ? `${days}d ` : ''}${two(hours)}h ${two(minutes)}m ${two(seconds % 60)}s`;
}
export const formatMinutes = (minutes: number) => formatSeconds(minutes * 60);
export const formatHours = (hours: number) => formatSeconds(hours * 3600);
