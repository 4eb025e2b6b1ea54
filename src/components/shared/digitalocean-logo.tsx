import SiDigitalocean from "@icons-pack/react-simple-icons/icons/SiDigitalocean";

/** The provider's mark. Its name always stands beside it. */
export function SvgDigitaloceanLogo({ size = 32 }: { size?: number }) {
  return <SiDigitalocean size={size} color="#0069FF" className="shrink-0" title="" aria-hidden />;
}
