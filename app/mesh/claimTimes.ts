/** How long a claim may take (ms), as each of those sees it who take part in it. */
export const claimTimes = {
  /** The stack goes on trying; what is left to the driver's patience is for letting the device go again. */
  configure: 45_000,
  /** to let a device go again whose claim has failed */
  letGo: 6000,
  /** until a device that the user removes has left, or is known to stay */
  release: 20_000,
  /** Far longer than a claim takes: a stack that never tells the end must not keep the next claim away for ever. */
  driver: 60_000,
  /** The user is told that it runs. Most claims end long before. */
  toast: 39_000,
  /** the same for all devices at once */
  toastForAll: 18_000,
};
