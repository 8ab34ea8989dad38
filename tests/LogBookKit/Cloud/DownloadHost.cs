/*
 * Serves GET requests below /downloads from the cloud's folder, unless a fault strikes first; a
 * path without a file gets a 404 page.
 */
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;

namespace Corvane.TestKit;

/// <summary>The maker's downloads: whatever lies in the folder "downloads" of the cloud.</summary>
public sealed class DownloadHost : CloudHost
{
    public override void Map(IEndpointRouteBuilder routes, LocalCloud cloud) => routes.MapGet("/downloads/{**path}", async (HttpContext context, string path) =>
    {
        if (await cloud.Faults.Strike(context, Path.GetFileName(path))) return;
        var folder = Path.Combine(cloud.Folder, "downloads") + Path.DirectorySeparatorChar;
        var file = Path.GetFullPath(path, folder);
        // GetFullPath has resolved any ".." by now, and the folder ends with a separator, so that
        // neither "../x" nor a sibling "downloads2" matches.
        var isThere = file.StartsWith(folder, StringComparison.Ordinal) && File.Exists(file);
        cloud.Log($"Download of {path}: {(isThere ? "answered" : "not there")}");
        await (isThere ? context.Answer(await File.ReadAllBytesAsync(file)) : context.Answer("<h1>Not here.</h1>", 404, "text/html"));
    });
}
