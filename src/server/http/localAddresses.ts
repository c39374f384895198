import { networkInterfaces } from "node:os";

/** Where other devices of the same network find this machine; home and shop networks first. */
export function localAddresses(): string[] {
  const addresses = Object.values(networkInterfaces())
    .flatMap((list) => list ?? [])
    .filter(({ family, internal }) => family === "IPv4" && !internal)
    .map(({ address }) => address);
  const isHome = (address: string) => address.startsWith("192.168.") || address.startsWith("10.");
  return [...addresses.filter(isHome), ...addresses.filter((address) => !isHome(address))];
}
