import { renderHook, waitFor } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { productCatalogEngine } from "../../../utils/productCatalogEngine/index.ts";
import { useInventory } from "./useInventory.ts";

afterEach(() => vi.unstubAllGlobals());

test("the server's products count where it has some, else those of the page", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const own = productCatalogEngine.getBusinessProducts("biz_demo");
  const load = async (answer: () => Response | Promise<never>) => {
    vi.stubGlobal("fetch", vi.fn(answer));
    const { result } = renderHook(() => useInventory("biz_demo"));
    await waitFor(() => expect(result.current.loading).toBe(false));
    return result.current;
  };
  const kept = [{ id: "p1", name: "Atta" }];
  expect(await load(async () => Response.json({ success: true, products: kept }) as never)).toMatchObject({
    products: kept,
    error: undefined,
  });
  expect(await load(async () => Response.json({ success: true, products: [] }) as never)).toMatchObject({
    products: own,
    error: undefined,
  });
  const refused = await load(() => Promise.reject(new Error("No network")));
  expect([refused.products, refused.error]).toEqual([own, expect.any(String)]);
});
