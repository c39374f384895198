import { Button, TextInput } from "@mantine/core";
import { KitProvider } from "../../ui/KitProvider.tsx";

export function KitPage() {
  return (
    <KitProvider>
      <Button size="lg">Naya Bill ₹1,243</Button>
      <Button variant="default">Kharcha</Button>
      <TextInput label="Customer name" placeholder="Customer name" />
    </KitProvider>
  );
}
