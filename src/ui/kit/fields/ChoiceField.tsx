import { Select, type SelectProps } from "@mantine/core";
import { useState } from "react";

/**
 * A `Select` for busy screens. Its closed list is drawn once somebody comes to the field, in time for the arrow keys,
 * which look for the chosen line before the list has opened; drawn with the screen, it would be measured with it, too.
 */
export function ChoiceField({ comboboxProps, onFocus, ...props }: SelectProps) {
  const [isVisited, setVisited] = useState(false);
  return (
    <Select
      {...props}
      comboboxProps={{ shadow: "md", ...comboboxProps, keepMounted: isVisited }}
      onFocus={(event) => {
        setVisited(true);
        onFocus?.(event);
      }}
    />
  );
}
