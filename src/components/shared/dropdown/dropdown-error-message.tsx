/** Stands below a dropdown whose options could not be read. */
export function DropdownErrorMessage({ message = "Failed to load data" }: { message?: string }) {
  return (
    <p role="alert" className="text-feedback-error mt-1 text-xs wrap-anywhere">
      {message}
    </p>
  );
}
