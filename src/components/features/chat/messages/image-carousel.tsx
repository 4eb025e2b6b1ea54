export function ImageCarousel({
  size = "small",
  images,
}: {
  size?: "small" | "large";
  images: string[];
}) {
  return (
    <div className="flex gap-2 overflow-x-auto pt-2">
      {images.map((src) => (
        <img
          key={src}
          src={src}
          alt=""
          className={
            size === "small" ? "size-16 rounded object-cover" : "size-24 rounded object-cover"
          }
        />
      ))}
    </div>
  );
}
